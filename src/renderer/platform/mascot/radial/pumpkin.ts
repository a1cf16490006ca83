export const ribs = 8;
const ribDepth = 0.08;
/** Height beside width, and how boxy the profile is. */
const flatness = 0.88;
const fullness = 2.2;
const dentDepth = 0.2;
const dentWidth = 0.42;

/** The pumpkin's radius in a unit direction, y up. A rib faces the viewer and carries the eyes. */
export function pumpkinRadius(x: number, y: number, z: number): number {
  const level = Math.sqrt(Math.max(0, 1 - y * y));
  const profile = (level ** fullness + Math.abs(y / flatness) ** fullness) ** (-1 / fullness);
  const groove = 1 - Math.abs(Math.cos((ribs / 2) * Math.atan2(x, z)));
  const dent = Math.exp(-((level / dentWidth) ** 2));
  // Grooves fade towards the poles, where all ribs meet in the dent.
  return profile * (1 - ribDepth * groove ** 1.7 * level ** 0.5) * (1 - dentDepth * dent);
}
