export interface TextWithIsolatedTokenProps {
  text: string;
  /** A name or the like, whose writing direction must not disturb the sentence. */
  token: string;
  dir?: 'ltr' | 'rtl' | 'auto';
}

export function TextWithIsolatedToken({ text, token, dir }: TextWithIsolatedTokenProps) {
  const at = token ? text.indexOf(token) : -1;
  if (at < 0) return text;
  return (
    <>
      {text.slice(0, at)}
      <bdi dir={dir}>{token}</bdi>
      {text.slice(at + token.length)}
    </>
  );
}
