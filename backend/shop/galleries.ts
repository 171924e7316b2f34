const photo = (src: string) => ({ src, width: 1080, height: 1920 })

/** The demo shop's pictures by the alias of their gallery. */
export const galleries = (url: string): Record<string, { src: string; width: number; height: number }[]> => ({
  benvenuto: ['benvenuto', 'ordina', 'card'].map(name => photo(`${url}/shop/guida-${name}.svg`)),
})
