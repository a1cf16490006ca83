const MULTIPLIERS = [597399067, 2869860233, 951274213, 2716044179] as const;

/** Tells two things apart in reports without naming either: the 128-bit hash cyrb128, as 32 hex digits. */
export function hashTelemetryId(text: string): string {
  let [one, two, three, four] = [1779033703, 3144134277, 1013904242, 2773480762];
  for (let at = 0; at < text.length; at++) {
    const code = text.charCodeAt(at);
    one = two ^ Math.imul(one ^ code, MULTIPLIERS[0]);
    two = three ^ Math.imul(two ^ code, MULTIPLIERS[1]);
    three = four ^ Math.imul(three ^ code, MULTIPLIERS[2]);
    four = one ^ Math.imul(four ^ code, MULTIPLIERS[3]);
  }
  one = Math.imul(three ^ (one >>> 18), MULTIPLIERS[0]);
  two = Math.imul(four ^ (two >>> 22), MULTIPLIERS[1]);
  three = Math.imul(one ^ (three >>> 17), MULTIPLIERS[2]);
  four = Math.imul(two ^ (four >>> 19), MULTIPLIERS[3]);
  one ^= two ^ three ^ four;
  return [one, two ^ one, three ^ one, four ^ one]
    .map((lane) => (lane >>> 0).toString(16).padStart(8, '0'))
    .join('');
}
