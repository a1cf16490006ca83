/** A send that goes out again under a new nonce keeps the one that it began with in front. */
export const logicalNonceOf = (nonce: string): string => nonce.split('~', 1)[0]!;

export const isDerivedNonce = (nonce: string): boolean => nonce.includes('~');

export const nextNonceOf = (nonce: string): string => {
  const [logical, number = '0'] = nonce.split('~');
  return `${logical}~${Number(number) + 1}`;
};
