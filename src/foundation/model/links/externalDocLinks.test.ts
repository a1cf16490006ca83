import { expect, test } from 'vitest';
import { externalDocLinkOf, githubFileLinksOf } from './externalDocLinks.ts';

test.each([
  [
    'https://docs.google.com/document/u/0/d/1abcdefghij/edit',
    'google-document 1abcdefghij https://docs.google.com/document/d/1abcdefghij',
  ],
  [
    'https://drive.google.com/open?id=1abcdefghij',
    'google-drive-file 1abcdefghij https://drive.google.com/file/d/1abcdefghij',
  ],
  ['https://drive.google.com/open', null],
  [
    'https://ledger-my.sharepoint.com/a/b.docx?web=1',
    'onedrive ledger-my.sharepoint.com/a/b.docx https://ledger-my.sharepoint.com/a/b.docx',
  ],
  ['https://sharepoint.com.evil.example/a', null],
  [
    'https://linear.app/press/document/plan-0a1b2c3d',
    'linear-document press/0a1b2c3d https://linear.app/press/document/plan-0a1b2c3d',
  ],
  [
    'https://press.atlassian.net/wiki/spaces/F/pages/47/Opening+hours',
    'confluence-page press.atlassian.net/47 https://press.atlassian.net/wiki/spaces/F/pages/47',
  ],
  ['https://press.atlassian.net/wiki/spaces/F/pages/edit', null],
  [
    'https://github.com/press/posters/issues/7',
    'github-issue press/posters#7 https://github.com/press/posters/issues/7',
  ],
  ['https://github.com/press/posters/blob/main', null],
  [
    'https://www.google.com/calendar/event?eid=ab cd+ef==',
    'google-calendar-event ab+cd+ef== https://calendar.google.com/calendar/event?eid=ab%2Bcd%2Bef%3D%3D',
  ],
])('%s leads to the document: %s', (href, expected) => {
  const link = externalDocLinkOf(href);
  expect(link && `${link.provider} ${link.id} ${link.url}`).toBe(expected);
});

test('links are made for files that a tool wrote to a repository, but not for paths outside it', () => {
  const files = [{ path: 'labels/a b.md' }, { path: '../../other/secret' }, {}];
  const call = { owner: 'press', repo: 'posters', branch: 'main', files };
  expect(githubFileLinksOf(call).map(({ url }) => url)).toEqual([
    'https://github.com/press/posters/blob/main/labels/a%20b.md',
  ]);
  expect(githubFileLinksOf({ ...call, owner: 'a/b' })).toEqual([]);
});
