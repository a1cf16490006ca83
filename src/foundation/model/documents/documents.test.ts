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

test('a title keeps the signs that it was given', () => {
  expect(titleOfDocument(retitleDocument('', 'a*b* [c] `d` <e>'))).toBe('a*b* [c] `d` <e>');
});

const base = '# Plan\n\nWe take four posters.\n\n- moth\n- pear\n';
test.each([
  [
    'other lines',
    base.replace('moth', 'moths'),
    base.replace('four', 'six'),
    false,
    '# Plan\n\nWe take six posters.\n\n- moths\n- pear\n',
  ],
  [
    'other words of a line',
    base.replace('We', 'They'),
    base.replace('four', 'six'),
    false,
    '# Plan\n\nThey take six posters.\n\n- moth\n- pear\n',
  ],
  [
    'the same word',
    base.replace('four', 'five'),
    base.replace('four', 'six'),
    true,
    '# Plan\n\nWe take six posters.\n\nWe take five posters.\n\n- moth\n- pear\n',
  ],
  [
    'the end of a paragraph',
    base.replace('posters.', 'posters. Ask Tom.'),
    base.replace('posters.', 'posters. Call Ada.'),
    false,
    base.replace('posters.', 'posters. Ask Tom. Call Ada.'),
  ],
  [
    'an earlier state of the same words',
    `${base}- fig tree\n`,
    `${base}- fig\n`,
    false,
    `${base}- fig tree\n`,
  ],
  [
    'an earlier state of the same line breaks',
    base.replace(/ (four|posters)/g, '\n\n$1'),
    base.replace(' four', '\n\nfour'),
    false,
    base.replace(/ (four|posters)/g, '\n\n$1'),
  ],
  ['the end of a list', `${base}- fig\n`, `${base}- plum\n`, true, `${base}- fig\n- plum\n`],
  ['what follows a list, and its end', `${base}\nNew.\n`, `${base}- fig\n`, true, `${base}- fig\n\nNew.\n`],
  [
    'what the other deleted',
    base.replace('- pear\n', ''),
    base.replace('pear', 'pears'),
    false,
    '# Plan\n\nWe take four posters.\n\n- moth\n- pears\n',
  ],
  [
    'a line, and the end of the last one',
    `${base}\nNew.\n`,
    base.replace('four', 'six').trimEnd(),
    false,
    `${base.replace('four', 'six')}\nNew.`,
  ],
  [
    'a line, and the ends of all lines',
    base.replaceAll('\n', '\r\n').replace('moth', 'moths'),
    base.replace('four', 'six'),
    false,
    '# Plan\n\nWe take six posters.\n\n- moths\n- pear\n',
  ],
])('two who changed %s', (_, mine, theirs, hasDoubled, source) => {
  expect(mergeDocuments({ base, mine, theirs })).toEqual({ source, hasDoubled });
});

test.each([
  ['£1,412.50', '£2,412.50', '£1,912.50'],
  ['12.03.2027', '13.03.2027', '12.04.2027'],
  ['', '5', '75'],
])('of %s, two make no number that neither wrote', (base, mine, theirs) => {
  const line = (written: string) => `- Board: ${written}\n`;
  const merged = mergeDocuments({ base: line(base), mine: line(mine), theirs: line(theirs) });
  expect(merged).toEqual({ source: line(theirs) + line(mine), hasDoubled: true });
});

const start = 'Four posters hang there.\n\nThe moth.\n';
const half = start.replace('moth', 'moth flies');
const newest = start.replace('moth', 'moth flies at night, and never by day');
test.each([
  ['had read it before the user typed', start.replace('Four', 'Five'), start],
  ['and wrote at the same place', start.replace('moth', 'moth is golden'), start],
  ['had read half of a sentence', half.replace('Four', 'Five'), half],
  [
    'had read it before, and adds many of the same words',
    `${start}\nBy night or by day, and at noon.\n`,
    start,
  ],
  ['knew it all', newest.replace('Four', 'Five'), newest],
  ['has taken back just that', start, newest],
])('somebody who writes a whole text %s', (_, theirs, read) => {
  expect(findReadText([start, half, newest], theirs)).toBe(read);
});
