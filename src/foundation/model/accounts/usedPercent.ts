/** Rounded down everywhere, so that nothing says 100% while some is left. */
export const wholePercentUsed = (percentUsed: number): number => Math.floor(percentUsed);

export const isUsedUp = (percentUsed: number): boolean => wholePercentUsed(percentUsed) >= 100;
