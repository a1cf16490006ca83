import { expect, test, vi } from 'vitest';
import { skillFrontMatterValue } from '../../../foundation/model/bots/skillFrontMatter.ts';
import { importSkillFiles, prepareSkillImport } from './importSkillFiles.ts';
import { MAX_BOT_SKILLS } from './skillLimits.ts';

const namesOf = (count: number) => Array.from({ length: count }, (_, index) => `skill-${index}`);

test('imported files get unique names from their front matter, folder or path', () => {
  const files = [
    { path: 'review.md', content: '---\nname: Weekly review\n---\nLook back.' },
    { path: './packing//SKILL.md', content: '# Packing list\nAsk where.' },
    { path: 'a/prices.csv', content: 'tea,3' },
    { path: 'b/Prices.csv', content: 'cake,4' },
  ];
  const { skills } = prepareSkillImport(files, ['weekly-review'], 'file');
  const told = (key: 'name' | 'filename', of = skills) =>
    of.map(({ content }) => skillFrontMatterValue(content, key));
  expect(skills.map(({ name }) => name)).toEqual(['Weekly review 2', 'packing', 'prices', 'prices-2']);
  expect(told('name')).toEqual(['Weekly review 2', 'Packing list', 'Prices', 'Prices 2']);
  // Only a file keeps the name that it had.
  expect(told('filename')).toEqual(['', '', 'prices.csv', 'Prices.csv']);
  expect(told('filename', prepareSkillImport(files, [], 'skill').skills)).toEqual(['', '', '', '']);
});

test('a Bot takes as many skills as it has room for, and says why each other file was left out', () => {
  const file = (path: string, content = 'x') => ({ path, content });
  const files = [
    file('a.md'),
    file('blank.md', ' \n'),
    file('b.md', 'x'.repeat(256_000)),
    file('c.md', 'x'.repeat(256_001)),
  ];
  const { skills, skipped } = prepareSkillImport(files, namesOf(MAX_BOT_SKILLS - 1), 'skill');
  expect(skills.map(({ name }) => name)).toEqual(['a']);
  expect(skipped).toEqual([
    { path: 'blank.md', reason: 'empty' },
    { path: 'c.md', reason: 'too-large' },
    { path: 'b/SKILL.md', reason: 'too-many-skills' },
  ]);
});

test('an import counts only the skills that were really added, and fails if there are none', async () => {
  const files = [new File(['x'], 'a.md'), new File(['y'], 'b.md'), new File(['z'], 'c.png')];
  const addSkills = vi
    .fn()
    .mockResolvedValueOnce(1)
    .mockResolvedValueOnce(0)
    .mockRejectedValueOnce(new Error('away'));
  const run = (listed?: string[]) =>
    importSkillFiles(files, { kind: 'skill', readListing: async () => listed, addSkills });
  expect(await run()).toEqual({ status: { kind: 'failed' }, written: [] });
  expect(await run([])).toEqual({
    status: { kind: 'done', added: 1, skipped: [{ path: 'c.png', reason: 'unsupported' }] },
    written: [],
  });
  for (const _ of ['none added', 'no answer'])
    expect(await run([])).toEqual({ status: { kind: 'failed' }, written: [] });
});

test('a file that an older program has written on Windows keeps its umlauts', async () => {
  const addSkills = vi.fn(async () => 1);
  const file = new File([Buffer.from('Grüße;1,50', 'latin1')], 'Preise.csv');
  await importSkillFiles([file], { kind: 'file', readListing: async () => [], addSkills });
  expect(addSkills).toHaveBeenCalledWith([
    expect.objectContaining({ content: expect.stringContaining('Grüße') }),
  ]);
});
