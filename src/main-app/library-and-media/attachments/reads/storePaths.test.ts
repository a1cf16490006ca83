import { expect, test } from 'vitest';
import { parseStoreObjectPath } from './storePaths.ts';

const hex = '0a'.repeat(32);
const root = '/mivren/stores/user/agents';

test.each([
  [`${root}/ada/media/${hex}.png`, `${root}/ada/media/${hex}.png`],
  [`file://${root}/ada/media/${hex.toUpperCase()}.PNG`, `${root}/ada/media/${hex}.png`],
  [`${root}/ada/${hex}.png`, undefined],
  [`${root}/ada/media/old/${hex}.png`, undefined],
  [`${root}/../media/${hex}.png`, undefined],
  [`${root}/ada/media/photo.png`, undefined],
  [`/agents/ada/media/${hex}.png`, undefined],
])('reads the store path %s', (path, canonical) =>
  expect(parseStoreObjectPath(path)?.canonical).toBe(canonical),
);
