import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { saveDiagramHandlers } from './saveDiagramHandlers.ts';

test('a saved diagram never replaces a file, and nothing but a PNG is saved', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'downloads-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const { saveDiagramPng } = saveDiagramHandlers(() => folder);
  const png = (mark: string) => Buffer.from(`\x89PNG\r\n\x1a\n${mark}`, 'latin1');

  await saveDiagramPng({ bytes: png('first') });
  await saveDiagramPng({ bytes: png('second') });
  await expect(saveDiagramPng({ bytes: Buffer.from('#!/bin/sh') })).rejects.toThrow();
  expect((await readdir(folder)).sort()).toEqual(['mermaid-diagram (1).png', 'mermaid-diagram.png']);
  expect(await readFile(join(folder, 'mermaid-diagram.png'))).toEqual(png('first'));
});
