import { expect, test } from 'vitest';
import { retitleDocument, titleOfDocument } from './documentTitle.ts';
import { findReadText } from './findReadText.ts';
import { mergeDocuments } from './mergeDocuments.ts';

test.each([
  ['# Print *fair* plan\n\nText', 'Print fair plan', '# New\n\nText'],
  ['Intro\n\n```sh\n# not this\n```\n\n# This #\n', 'This', 'Intro\n\n```sh\n# not this\n```\n\n# New\n'],
  ['Old style\n=====\nText', 'Old style', '# New\nText'],
  ['---\nlang: en\n---\n\nText', null, '---\nlang: en\n---\n\n# New\n\nText'],
  ['## Only a section', null, '# New\n\n## Only a section'],
  [
    '---\r\nlang: en\r\n---\r\n\r\n# Plan\r\n\r\nText',
    'Plan',
    '---\r\nlang: en\r\n---\r\n\r\n# New\r\n\r\nText',
  ],
  ['Text\r\n', null, '# New\r\n\r\nText\r\n'],
])('the title of %j', (source, title, retitled) => {
  expect(titleOfDocument(source)).toBe(title);
  expect(retitleDocument(source, ' New ')).toBe(retitled);
});

test('a title keeps its Markdown characters', () => {
  expect(titleOfDocument(retitleDocument('', 'a*b* [c] `d` <e>'))).toBe('a*b* [c] `d` <e>');
});

const base = '# Plan\n\nWe take four posters.\n\n- moth\n- pear\n';
test.each([
  [
    'changed different lines',
    base.replace('moth', 'moths'),
    base.replace('four', 'six'),
    false,
    '# Plan\n\nWe take six posters.\n\n- moths\n- pear\n',
  ],
  [
    'changed different words of a line',
    base.replace('We', 'They'),
    base.replace('four', 'six'),
    false,
    '# Plan\n\nThey take six posters.\n\n- moth\n- pear\n',
  ],
  [
    'changed the same word',
    base.replace('four', 'five'),
    base.replace('four', 'six'),
    true,
    '# Plan\n\nWe take six posters.\n\nWe take five posters.\n\n- moth\n- pear\n',
  ],
  [
    'extended the same paragraph',
    base.replace('posters.', 'posters. Ask Tom.'),
    base.replace('posters.', 'posters. Call Ada.'),
    false,
    base.replace('posters.', 'posters. Ask Tom. Call Ada.'),
  ],
  [
    'hold the same new words, one in an earlier state',
    `${base}- fig tree\n`,
    `${base}- fig\n`,
    false,
    `${base}- fig tree\n`,
  ],
  [
    'hold the same new line breaks, one in an earlier state',
    base.replace(/ (four|posters)/g, '\n\n$1'),
    base.replace(' four', '\n\nfour'),
    false,
    base.replace(/ (four|posters)/g, '\n\n$1'),
  ],
  ['extended the same list', `${base}- fig\n`, `${base}- plum\n`, true, `${base}- fig\n- plum\n`],
  ['extended a list and wrote below it', `${base}\nNew.\n`, `${base}- fig\n`, true, `${base}- fig\n\nNew.\n`],
  [
    'deleted and changed the same item',
    base.replace('- pear\n', ''),
    base.replace('pear', 'pears'),
    false,
    '# Plan\n\nWe take four posters.\n\n- moth\n- pears\n',
  ],
  [
    'added a line, and cut off the last line break',
    `${base}\nNew.\n`,
    base.replace('four', 'six').trimEnd(),
    false,
    `${base.replace('four', 'six')}\nNew.`,
  ],
  [
    'changed a line, and the ends of all lines',
    base.replaceAll('\n', '\r\n').replace('moth', 'moths'),
    base.replace('four', 'six'),
    false,
    '# Plan\n\nWe take six posters.\n\n- moths\n- pear\n',
  ],
])('merges two versions that %s', (_, mine, theirs, hasDoubled, source) => {
  expect(mergeDocuments({ base, mine, theirs })).toEqual({ source, hasDoubled });
});

test.each([
  ['£1,412.50', '£2,412.50', '£1,912.50'],
  ['12.03.2027', '13.03.2027', '12.04.2027'],
  ['', '5', '75'],
])('merging two changes of “%s” makes no number that neither wrote', (base, mine, theirs) => {
  const line = (written: string) => `- Board: ${written}\n`;
  const merged = mergeDocuments({ base: line(base), mine: line(mine), theirs: line(theirs) });
  expect(merged).toEqual({ source: line(theirs) + line(mine), hasDoubled: true });
});

const start = 'Four posters hang there.\n\nThe moth.\n';
const half = start.replace('moth', 'moth flies');
const newest = start.replace('moth', 'moth flies at night, and never by day');
test.each([
  ['the one before the user typed', start.replace('Four', 'Five'), start],
  ['the one before the user typed, edited in the same place', start.replace('moth', 'moth is golden'), start],
  ['the one with half of a sentence', half.replace('Four', 'Five'), half],
  [
    'the one before the user typed, with many of the same words added',
    `${start}\nBy night or by day, and at noon.\n`,
    start,
  ],
  ['the newest one', newest.replace('Four', 'Five'), newest],
  ['the newest one, with the typed words taken back', start, newest],
])('finds the text that a writer had read: %s', (_, theirs, read) => {
  expect(findReadText([start, half, newest], theirs)).toBe(read);
});
