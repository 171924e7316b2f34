declare module '*.css'

interface ImportMeta {
  /** The build writes the imports of all files that fit. */
  glob(pattern: string, options: { eager: true }): Record<string, unknown>
  glob(pattern: string): Partial<Record<string, () => Promise<unknown>>>
}
