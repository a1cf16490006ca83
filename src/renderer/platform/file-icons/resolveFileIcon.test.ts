import { expect, test } from 'vitest';
import { isCanvasSourcePath, resolveFileIcon } from './resolveFileIcon.ts';

test.each([
  ['Docs/.MIVRENRULES', 'mivren-logo'],
  ['.env.local', 'cog'],
  ['backup.tar.gz', 'package-zipper'],
  ['C:\\work\\notes.md:12', 'file-text'],
  ['csv', 'grid'],
  ['notes.', 'file'],
  [' ', 'file'],
  ['a.constructor', 'file'],
  ['settings.json', 'file-code'],
])('%s is drawn as %s', (name, iconName) => {
  expect(resolveFileIcon(name, 'mivren')).toMatchObject({ variant: 'mivren', iconName, style: 'outline' });
  expect(resolveFileIcon(name, 'seti')).toEqual({ variant: 'seti' });
});

test('plans keep their own icon even with the glyph theme, and a missing icon becomes a glyph', () => {
  expect(resolveFileIcon('file:///notes/Q4.PLAN.MD#L10-L20', 'seti')).toEqual({
    variant: 'mivren',
    iconName: 'list-todo',
    style: 'outline',
    color: 'iconYellowPrimary',
  });
  expect(resolveFileIcon('.vscode/settings.json', 'mivren')).toEqual({ variant: 'seti' });
  expect(resolveFileIcon('README.md', 'mivren-mixed')).toMatchObject({ style: 'filled' });
});

test.each([
  ['/mivren/stores/user/canvases/sales.canvas.tsx', true],
  ['/mivren/stores/automation/canvases/q3/board.canvas.tsx', true],
  ['/mivren/stores/user/canvases/a/b/board.canvas.tsx', false],
  ['/mivren/stores/team/canvases/board.canvas.tsx', false],
  ['C:\\work\\..\\a\\.mivren\\projects\\p1\\canvases\\board.canvas.tsx', true],
  ['x/files/canvases/0b54c3de-1111-2222-3333-444455556666/source.canvas.tsx', true],
])('%s is the source of a canvas: %s', (path, isSource) => {
  expect(isCanvasSourcePath(path)).toBe(isSource);
});
