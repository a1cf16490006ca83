/** A short, quick fingerprint for cache keys. No defence against somebody who looks for collisions. */
export function hashText(text: string): string {
  let [low, high] = [3735928559, 1103547991];
  for (let index = 0; index < text.length; index++) {
    const code = text.charCodeAt(index);
    low = Math.imul(low ^ code, 2654435761);
    high = Math.imul(high ^ code, 1597334677);
  }
  low = mix(low, high);
  high = mix(high, low);
  return `${(high >>> 0).toString(36)}-${(low >>> 0).toString(36)}`;
}

const mix = (lane: number, other: number) =>
  Math.imul(lane ^ (lane >>> 16), 2246822507) ^ Math.imul(other ^ (other >>> 13), 3266489909);
