import { expect, test } from 'vitest';
import { planArtifactTransfer } from './artifactPlan.ts';

test('previews go first, and count toward the total size but not the number of files', () => {
  const file = (path: string, mib = 0) => ({ path, sizeBytes: mib * 1024 * 1024 });
  const small = Array.from({ length: 10 }, (_, index) => file(`${index}.txt`));
  const named = [file('huge', 51), file('a', 40), file('b', 40), file('../up'), ...small];
  const { planned, skipped } = planArtifactTransfer({
    bcId: 'run',
    summary: named.map(({ path }) => path).join(' '),
    artifacts: [...named, file('unnamed'), file('publish-previews/p.png', 40)],
    includePublishPreviews: true,
  });
  expect([planned.length, planned[0]?.boxPath]).toEqual([11, '/cloud-agents/run/publish-previews/p.png']);
  expect(skipped.map(({ path, reason }) => `${path} ${reason}`)).toEqual([
    'huge over-size-limit',
    'b over-total-budget',
    '../up unsafe-path',
    '9.txt over-count-limit',
  ]);
});
