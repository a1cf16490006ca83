import { expect, test } from 'vitest';
import { setSkillFrontMatterName, skillFrontMatterValue, withSkillFrontMatter } from './skillFrontMatter.ts';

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
  ['b', '---\nname: >\n  old\n  one\nk: |\n  name: v\n---\n', '---\nname: b\nk: |\n  name: v\n---\n'],
])('the name %j takes one line of the front matter', (name, content, expected) => {
  expect(setSkillFrontMatterName(name, content)).toBe(expected);
});

test.each([
  ['---\r\ndescription: >-\r\n  Over two\r\n\r\n  lines\r\nname: a\r\n---', 'Over two lines'],
  ["---\ndescription: 'Ada''s: own'\n---", "Ada's: own"],
  ['---\nname: a\n---\ndescription: in the body', ''],
])('the description of %j is read as one line', (content, expected) => {
  expect(skillFrontMatterValue(content, 'description')).toBe(expected);
});
