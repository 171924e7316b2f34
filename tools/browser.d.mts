export function findBrowser(): string | undefined
export function hiddenBrowser(): { executablePath: string | undefined; args: string[] }
