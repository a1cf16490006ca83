import type { FallbackEncoding } from './fallbackEncoding.ts';
import type { DecodingBranch } from './replacementChars.ts';
import { createUtf8RunDetector } from './utf8RunDetector.ts';

/** Reads a stream as UTF-8, and from the first damage on in the fallback encoding, unless it has proved to be UTF-8. */
export function createStreamDecoder(fallback: FallbackEncoding | undefined) {
  const detector = fallback && createUtf8RunDetector(fallback.scriptCharacter, fallback.doubleByte);
  let decoder = new TextDecoder();
  let branch: DecodingBranch = 'utf8';
  return {
    branch: () => branch,
    write(bytes: Buffer): string {
      const text = decoder.decode(bytes, { stream: true });
      if (!detector || branch === 'fallback') return text;
      detector.note(text, bytes);
      if (detector.isUtf8Text() || !text.includes('\ufffd')) return text;
      branch = 'fallback';
      decoder = new TextDecoder(fallback.name);
      return decoder.decode(bytes, { stream: true });
    },
    end: (): string => decoder.decode(),
  };
}
