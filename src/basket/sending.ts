/** What the last button of the checkout does. */
export async function concludi(): Promise<void> {}
