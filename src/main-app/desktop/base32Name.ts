/** Small letters alone: some file systems take "A" and "a" for the same. */
const ALPHABET = 'abcdefghijklmnopqrstuvwxyz234567';
const SUFFIX = '.entry';
/** Tells our names from others that happen to have the same form. */
const PREFIX = 'tamb:';

export const encodeBase32Name = (key: string): string => {
  const bits = [...new TextEncoder().encode(PREFIX + key)]
    .map((byte) => byte.toString(2).padStart(8, '0'))
    .join('');
  const digits = bits.match(/.{1,5}/g) ?? [];
  return digits.map((digit) => ALPHABET[Number.parseInt(digit.padEnd(5, '0'), 2)]).join('') + SUFFIX;
};

/** The text that a file's name stands for, or null for a name that isn't ours. */
export function decodeBase32Name(name: string): string | null {
  const digits = name.endsWith(SUFFIX) ? name.slice(0, -SUFFIX.length) : '';
  const values = Array.from(digits, (digit) => ALPHABET.indexOf(digit));
  if (values.length === 0 || values.includes(-1)) return null;
  const bits = values.map((value) => value.toString(2).padStart(5, '0')).join('');
  const length = bits.length - (bits.length % 8);
  if (bits.slice(length).includes('1')) return null;
  const bytes = (bits.slice(0, length).match(/.{8}/g) ?? []).map((byte) => Number.parseInt(byte, 2));
  try {
    const text = new TextDecoder('utf-8', { fatal: true }).decode(new Uint8Array(bytes));
    return text.startsWith(PREFIX) ? text : null;
  } catch {
    return null;
  }
}

export const keyOfBase32Name = (name: string): string | null =>
  decodeBase32Name(name)?.slice(PREFIX.length) ?? null;
