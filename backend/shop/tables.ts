/** The code on a table leads to it. One that was printed anew no longer counts. */
export type Table = { guid: string; storeId: number; name: string; isOld?: boolean }

export const TABLES: Table[] = [
  { guid: '5f0c2a9e-71d4-4b8e-9c36-1a2b3c4d5e04', storeId: 1, name: 'Tavolo 4, sotto il glicine' },
  { guid: '8a61d7f2-0b5c-4e19-b7a8-2c3d4e5f6a07', storeId: 1, name: 'Tavolo 7, vicino al forno' },
  { guid: 'c3e94b10-5a7d-4f62-8e01-3d4e5f6a7b12', storeId: 1, name: 'Tavolo 12', isOld: true },
]
