import { expect, test } from 'vitest';
import { checkAttachmentPath } from './attachmentPath.ts';

test.each([
  [' /agents/ada/photo.png ', '/agents/ada/photo.png'],
  ['file:///agents/ada/my%20photo.png', '/agents/ada/my photo.png'],
  [`/agents/${'a'.repeat(4084)}.png`, `/agents/${'a'.repeat(4084)}.png`],
  [`/agents/${'a'.repeat(4085)}.png`, null],
  ['/photo.png', null],
  ['/agents/../etc/x.png', null],
  ['file:///agents/%2e%2e/etc/x.png', null],
  ['/agents/ada/.ssh/key.txt', null],
  ['/agents/ada/program', null],
  ['/agents-of-others/x.png', null],
  ['/agents/a\n/x.png', null],
  ['C:\\agents\\x.png', null],
])('checks the attachment path %j', (text, path) => expect(checkAttachmentPath(text)).toBe(path));
