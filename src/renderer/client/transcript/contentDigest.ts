/** Tells whether a text has changed: its length and its cyrb53 hash. No defence against anybody. */
export function contentDigest(text: string): string {
  let first = 0xde_ad_be_ef;
  let second = 0x41_c6_ce_57;
  for (let index = 0; index < text.length; index++) {
    const unit = text.charCodeAt(index);
    first = Math.imul(first ^ unit, 2_654_435_761);
    second = Math.imul(second ^ unit, 1_597_334_677);
  }
  first = avalanche(first, second);
  second = avalanche(second, first);
  return `${text.length}:${(second >>> 0).toString(36)}-${(first >>> 0).toString(36)}`;
}

const avalanche = (own: number, other: number) =>
  Math.imul(own ^ (own >>> 16), 2_246_822_507) ^ Math.imul(other ^ (other >>> 13), 3_266_489_909);
