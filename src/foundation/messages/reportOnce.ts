const reported = new Set<string>();

/** For faults of the texts, which would otherwise fill the console with each rendering. */
export function reportOnce(fault: string): void {
  if (reported.has(fault)) return;
  reported.add(fault);
  console.error(fault);
}
