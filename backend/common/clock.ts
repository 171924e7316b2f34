/**
 * Writes local dates and times as padded text, such as 2027-03-05 and 09:07.
 */
export const two = (n: number) => String(n).padStart(2, '0')

export const dayOf = (time: number) => {
  const date = new Date(time)
  return `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`
}

export const timeOf = (time: number) => new Date(time).toTimeString().slice(0, 5)
