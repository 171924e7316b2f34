let count = 4000

export const nextId = () => ++count
