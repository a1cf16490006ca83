import { expect, test } from 'vitest';
import { dataUrlToBlobUrl } from './dataUrls.ts';

test('a long recording becomes a blob, until it is released', async () => {
  const bytes = new Uint8Array(8_000_000).fill(7);
  const { url, release } = dataUrlToBlobUrl(`data:audio/wav;base64,${bytes.toBase64()}`);
  expect(await (await fetch(url)).blob()).toMatchObject({ size: bytes.length, type: 'audio/wav' });
  release?.();
  await expect(fetch(url)).rejects.toThrow('fetch failed');
});

test.each([
  'https://example.test/a.wav',
  'data:;base64,AAAA',
  'data:audio/wav,AAAA',
  'data:audio/wav;base64,A*A',
])('%s stays as it is', (url) => expect(dataUrlToBlobUrl(url)).toEqual({ url }));
