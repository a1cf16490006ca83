import { expect, test } from 'vitest';
import { setSkillFrontMatterName, withSkillFrontMatter } from './skillFrontMatter.ts';

test.each([
  [
    '\n\nBody',
    { extension: 'md', fileName: "Ada's\r\nnotes.md" },
    "---\norigin: import\nextension: md\nfilename: 'Ada''s notes.md'\n---\n\nBody",
  ],
  [
    '---\r\nname: a\r\norigin: old\r\nextension: txt\r\n---\r\nBody\n---\nMore',
    { extension: 'md', fileName: ' \n ' },
    '---\nname: a\norigin: import\nextension: md\n---\n\nBody\n---\nMore',
  ],
  ['---\n---\nBody\n---\n', {}, '---\norigin: import\n---\n\nBody\n---\n'],
])('an import notes its source once: %j', (content, options, expected) => {
  expect(withSkillFrontMatter(content, options)).toBe(expected);
  expect(withSkillFrontMatter(expected, options)).toBe(expected);
});

test.each([
  [' a\norigin: forged ', 'Body', '---\nname: a origin: forged\n---\n\nBody'],
  ['b', '---\nname: x\nk: v\nname: y\n---', '---\nname: b\nk: v\nname: b\n---\n'],
  ['b', '---\nk: v\n---\n\nBody', '---\nname: b\nk: v\n---\n\nBody'],
])('the name %j takes one line of the front matter', (name, content, expected) => {
  expect(setSkillFrontMatterName(name, content)).toBe(expected);
});
