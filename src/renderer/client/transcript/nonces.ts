/** If a send goes out again under a new nonce, that one begins with the send's first nonce. */
export const logicalNonceOf = (nonce: string): string => nonce.split('~', 1)[0]!;

export const isDerivedNonce = (nonce: string): boolean => nonce.includes('~');

export const nextNonceOf = (nonce: string): string => {
  const [logical, number = '0'] = nonce.split('~');
  return `${logical}~${Number(number) + 1}`;
};
