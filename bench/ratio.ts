export const median = (values: readonly number[]): number =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN;

/** Prints how many times the bare cost the app pays, and fails above the limit. */
export function checkRatio(
  what: string,
  unit: string,
  app: readonly number[],
  bare: readonly number[],
  limit: number,
) {
  const [ours, theirs] = [median(app), median(bare)];
  const ratio = ours / theirs;
  console.log(`${what}: ${ours.toFixed(2)} ${unit}, bare ${theirs.toFixed(2)} ${unit}`);
  console.log(`ratio ${ratio.toFixed(2)} (at most ${limit})`);
  if (!(ratio <= limit)) throw new Error(`${what} costs too much`);
}
