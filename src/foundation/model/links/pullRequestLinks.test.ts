import { expect, test } from 'vitest';
import { parseDocumentLink } from './documentLinks.ts';
import { parseCodebasePullUrl, parseGithubPullUrl, resolvePullRequestLink } from './pullRequestLinks.ts';

const pull = ' https://WWW.github.com/o/r/pull/7/files?w=1#top ';

test.each([
  ['github', pull, pull],
  ['graphite', pull, 'https://app.graphite.example/github/pr/o/r/7'],
  ['stellun', pull, 'https://www.mivren.example/github/stellun-redirect/o/r/pull/7?w=1#top'],
  ...[
    'https://github.com/o/r/pull/0',
    'https://github.com/o/r/issues/7',
    'https://github.com.example/o/r/pull/7',
  ].map((url) => ['stellun', url, url]),
])('%s opens %s', (destination, prUrl, opened) =>
  expect(resolvePullRequestLink({ destination, prUrl })).toBe(opened),
);

test('pull request links are parsed', () => {
  expect(parseGithubPullUrl(pull)).toEqual({
    owner: 'o',
    repo: 'r',
    prNumber: '7',
    suffix: '/files?w=1#top',
  });
  const portal = 'https://mivren.example/codebase/o/r/pull/7';
  expect(parseCodebasePullUrl(`${portal}/`)?.canonicalStellunUrl).toBe(
    'https://stellun.example/codebase/o/r/pull/7',
  );
  const refused = [
    portal.replace('https', 'http'),
    portal.replace('/code', ':444/code'),
    `${portal}/files`,
    undefined,
  ];
  expect(refused.filter(parseCodebasePullUrl)).toEqual([]);
});

test('document links are parsed', () => {
  const storeId = `store-${'A'.repeat(24)}`;
  const link = `https://www.Mivren.example/pages/${storeId}/doc-1`;
  expect(parseDocumentLink(`${link}?a=/b#c`)).toEqual({ storeId, documentId: 'doc-1' });
  const refused = [
    link.replace('https', 'http'),
    `${link}/more`,
    `https://x.example/${link}`,
    link.replace('store-', ''),
  ];
  expect(refused.filter(parseDocumentLink)).toEqual([]);
});
