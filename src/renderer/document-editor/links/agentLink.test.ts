import { expect, test } from 'vitest';
import { classifyAgentLink, looksLikeFilePath, parseAgentFileLink, parseAgentPathLink } from './agentLink.ts';

const ID = 'ks-0b0e7a52-6c1d-4f0a-9a6b-3a1f6b1f2c3d';
const CHILD = 'ks-1b0e7a52-6c1d-4f0a-9a6b-3a1f6b1f2c3d';
const BOT = 'ob-0b0e7a52-6c1d-4f0a-9a6b-3a1f6b1f2c3d';
const PLAIN_BOT = BOT.slice(3);
const PORTAL = 'https://www.mivren.example/agents';

test.each([
  ['file=src%2Fa.ts&L=3', { path: 'src/a.ts', startLine: 3 }],
  ['L=3-9&file=a.ts', { path: 'a.ts', startLine: 3, endLine: 9 }],
  ['file=a.ts&L=0', 'invalid'],
  ['file=a.ts&L=9-3', 'invalid'],
  ['file=a.ts&file=b.ts', 'invalid'],
  ['file=a.ts&x=1', 'invalid'],
  ['file=%E0%A4%A', 'invalid'],
  ['file=../../etc/passwd', 'invalid'],
  ['section', null],
])('the fragment %s names the file %j', (fragment, target) => {
  expect(parseAgentFileLink(fragment)).toEqual(target);
});

test.each([
  [`/${ID}`, { kind: 'cloud', id: ID }],
  [`/${ID}/diff`, { kind: 'cloud', id: ID, view: 'diff' }],
  [`/${ID}#diff`, { kind: 'cloud', id: ID, view: 'diff' }],
  [`/${ID}/diff#more`, null],
  [`/${ID}//`, null],
  [`/${ID}#file=a.ts`, { kind: 'cloud', id: ID, file: { path: 'a.ts' } }],
  [`/${ID}#file=a.ts&L=0`, { kind: 'cloud', id: ID }],
  [`/${BOT}`, { kind: 'local', id: BOT }],
  [`/${BOT}/diff`, null],
  [`/${PLAIN_BOT}`, { kind: 'local', id: PLAIN_BOT }],
  [PLAIN_BOT, null],
  [`/${PLAIN_BOT}.png`, null],
  ['guide', null],
  [`${PORTAL}/${ID}`, { kind: 'cloud', id: ID }],
  [`/agents/${ID}?child-id=${CHILD}`, { kind: 'cloud', id: CHILD }],
  [`${PORTAL}?id=${ID}&view=diff`, { kind: 'cloud', id: ID, view: 'diff' }],
  [`${PORTAL}/?id=${ID}`, null],
  [`${PORTAL.replace('example', 'example:8443')}/${ID}`, null],
  [`${PORTAL.replace('https', 'http')}/${ID}`, null],
  [`https://evil.example/agents/${ID}`, null],
])('the link %s leads to %j', (href, link) => {
  expect(classifyAgentLink(href)).toEqual(link);
});

test('an address with its own host isn’t read as a path', () => {
  expect(parseAgentPathLink(`//evil.example/${ID}`)).toBeNull();
});

test.each([
  ['https://a.example/readme.md', false],
  ['mailto:a@b.example', false],
  ['src/a', true],
  ['notes.md', true],
  ['word', true],
  ['two words', false],
  ['ftp://a/b', false],
])('%s looks like a file: %s', (href, isFile) => {
  expect(looksLikeFilePath(href)).toBe(isFile);
});
