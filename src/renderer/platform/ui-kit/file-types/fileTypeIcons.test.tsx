import { expect, test } from 'vitest';
import { fileIconForPath, semanticColorVar } from './fileTypeIcons.ts';

test.each([
  ['src/MAKEFILE', 'makefile'],
  ['.gitignore', '.gitconfig'],
  ['.eslintrc.local', 'a.eslintrc'],
  ['page.test.ts', 'other.spec.ts'],
  ['backup.tar.gz', 'b.tgz'],
  ['2026.report.pdf', 'a.pdf'],
  ['notes', 'a.unknown'],
  ['a.constructor', 'a.unknown'],
])('%s has the icon of %s', (path, other) => {
  expect(fileIconForPath(path)).toBe(fileIconForPath(other));
});

test('the longest matching file ending decides the icon, and a licence has its own in any folder', () => {
  expect(fileIconForPath('page.test.ts')).not.toBe(fileIconForPath('page.ts'));
  const { char, semanticColor } = fileIconForPath('C:\\work\\LICENSE');
  expect([char, semanticColorVar(semanticColor)]).toEqual(['\ue05a', 'var(--mivren-icon-yellow-primary)']);
});
