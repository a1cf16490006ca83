import { readdirSync, readFileSync, symlinkSync, utimesSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { withholdObsidianVault, writeObsidianVaultPath } from '../../../foundation/durable/obsidianVault.ts';
import { callTool } from '../../executor/testing/callTool.ts';
import { ADA, BOB, executorBench } from '../../executor/testing/executorBench.ts';
import { scratchFolder } from '../../files/testing/scratchFolder.ts';
import { TOOL } from '../toolIds.ts';
import { createObsidianProvider } from './obsidianProvider.ts';

async function vault() {
  const rootDir = scratchFolder({
    'vault/Café.md': '',
    'vault/Trips/Rome.MD': 'A cafe',
    'vault/Long.md': `a${'é'.repeat(40_000)}`,
    'vault/.obsidian/cafe.md': 'cafe',
    'vault/cafe.txt': 'cafe',
    'outside/Secret.md': 'cafe',
  });
  const at = (path: string) => join(rootDir, path);
  symlinkSync(at('outside'), at('vault/Linked'));
  symlinkSync(at('outside/Secret.md'), at('vault/Secret.md'));
  symlinkSync(at('outside/New.md'), at('vault/Dangling.md'));
  utimesSync(at('vault/Café.md'), 1, 1);
  const owner = { folder: rootDir, accountScope: ADA.accountScope };
  await writeObsidianVaultPath(owner, at('vault'));
  const provider = createObsidianProvider({ rootDir });
  const bench = executorBench({ toolSets: [provider] });
  return {
    rootDir,
    owner,
    at,
    provider,
    read: (input: object, origin = ADA) => callTool(bench, TOOL.readObsidian, input, { origin }),
    write: (input: object) => callTool(bench, TOOL.writeObsidian, { body: 'More', ...input }),
  };
}

test('an account that has lost the feature keeps its choice, and its Bots can’t use it meanwhile', async () => {
  const { read, owner, provider } = await vault();
  await withholdObsidianVault(owner, true);
  expect(await provider.localTools(ADA.accountScope)).toEqual({ device: [] });
  expect(JSON.stringify(await read({ query: 'cafe' }))).toContain('No Obsidian vault');
  await withholdObsidianVault(owner, false);
  expect(JSON.stringify(await read({ query: 'cafe' }))).toContain('Rome');
});

test('finds notes by title or text, the newest first, until the vault is forgotten', async () => {
  const { read, owner, provider } = await vault();
  const rome = { id: 'Trips/Rome.MD', title: 'Rome', folder: 'Trips', preview: 'A cafe' };
  expect((await read({ query: 'CAFE', limit: 2 })).done).toMatchObject({
    notes: [rome, { id: 'Café.md' }],
    truncated: false,
  });
  expect((await read({ query: 'cafe', limit: 1 })).done).toMatchObject({ notes: [rome], truncated: true });
  expect((await read({ folder: 'Trips/' })).done).toMatchObject({ notes: [rome] });
  expect((await read({ id: 'Long.md' })).done).toMatchObject({
    note: { body: expect.stringMatching(/^aé+$/), bodyTruncated: true },
  });

  await writeObsidianVaultPath(owner, null);
  expect([await read({}), await provider.localTools(ADA.accountScope)]).toEqual([
    { error: expect.any(String) },
    { device: [] },
  ]);
});

test('writing creates notes or adds to them, but never replaces text', async () => {
  const { write, at } = await vault();
  expect((await write({ title: '../A: b?', folder: 'New/Deep' })).done).toMatchObject({
    note: { id: 'New/Deep/A b.md' },
  });
  expect(await write({ title: 'Café', body: 'Lost' })).toEqual({
    error: expect.stringContaining('already exists'),
  });
  expect(await write({ id: 'Café.md', currentTitle: 'Rome' })).toHaveProperty('error');
  await write({ id: 'Café.md', currentTitle: 'Café' });
  await write({ id: 'Trips/Rome.MD', currentTitle: 'Rome' });
  expect(
    ['New/Deep/A b.md', 'Café.md', 'Trips/Rome.MD'].map((id) => readFileSync(at(`vault/${id}`), 'utf8')),
  ).toEqual(['More', 'More', 'A cafe\nMore']);
});

test('no id, folder or link leads out of the vault or into its settings', async () => {
  const { read, write, at, rootDir } = await vault();
  const refused = { error: expect.not.stringContaining(rootDir) };
  for (const id of [
    '../outside/Secret.md',
    at('outside/Secret.md'),
    'Linked/Secret.md',
    'Secret.md',
    '.obsidian/cafe.md',
    'cafe.txt',
  ])
    expect([await read({ id }), await write({ id, currentTitle: 'Secret' })]).toEqual([refused, refused]);
  for (const folder of ['../outside', 'Linked', 'Linked/Deep', '.obsidian'])
    expect(await write({ title: 'New', folder })).toEqual(refused);
  expect(await write({ title: 'Dangling' })).toEqual(refused);
  expect([readdirSync(at('outside')), readFileSync(at('outside/Secret.md'), 'utf8')]).toEqual([
    ['Secret.md'],
    'cafe',
  ]);
});

test('an account can’t use another account’s vault', async () => {
  const { read, provider } = await vault();
  expect(await read({ id: 'Café.md' }, BOB)).toEqual({ error: expect.stringContaining('No Obsidian vault') });
  expect(await provider.localTools(BOB.accountScope)).toEqual({ device: [] });
});
