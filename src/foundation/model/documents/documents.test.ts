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
    'an earlier state of the same words',
    `${base}- fig tree\n`,
    `${base}- fig\n`,
    false,
    `${base}- fig tree\n`,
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

const written = (...sources: string[]) =>
  sources.map((source, index) => ({ source, isOwn: index > 0, atMs: index * 1000 }));
const start = 'Four posters hang there.\n\nThe moth.\n';
const typed = written(
  start,
  start.replace('moth', 'moth flies'),
  start.replace('moth', 'moth flies at night, and never by day'),
);
const newest = typed.at(-1)!.source;
const noted = [
  { source: start, isOwn: false, atMs: 0 },
  { source: `${start}\nask when boat leaves and who has key\n`, isOwn: true, atMs: 30_000 },
];
const wordByWord = [
  noted[0]!,
  ...['Ask', 'Ask for', 'Ask for the', 'Ask for the per', 'Ask for the permit.'].map((words, index) => ({
    source: `${start}\n${words}\n`,
    isOwn: true,
    atMs: 30_000 + index * 1000,
  })),
];
const fair = [
  {
    source: `${start}\nThe band plays at noon, and again when the prizes are given.\n`,
    isOwn: false,
    atMs: 0,
  },
];
fair.push({
  source: fair[0]!.source.replace('moth.\n', 'moth.\n\nAsk Tom whether his van is free on Friday.\n'),
  isOwn: true,
  atMs: 30_000,
});
const others = { source: newest.replace('hang', 'all hang'), isOwn: false, atMs: 3000 };
test.each([
  ['had read it before the user typed', typed, start.replace('Four', 'Five'), 4000, start],
  ['and wrote at the same place', typed, start.replace('moth', 'moth is golden'), 4000, start],
  ['had read half of a sentence', typed, typed[1]!.source.replace('Four', 'Five'), 4000, typed[1]!.source],
  [
    'had read half of a word',
    wordByWord,
    wordByWord[4]!.source.replace('Four', 'Five'),
    40_000,
    wordByWord[4]!.source,
  ],
  [
    'had read half of a sentence long ago',
    wordByWord,
    `${wordByWord[3]!.source}\nThe band plays at noon.\n`,
    75_000,
    wordByWord[3]!.source,
  ],
  [
    'had read it before, and writes the paragraph beside it anew',
    fair,
    fair[0]!.source.replace('The moth.', 'We paint that one golden, since all the others are blue.'),
    60_000,
    fair[0]!.source,
  ],
  ['knew it all', typed, newest.replace('Four', 'Five'), 4000, newest],
  ['has shortened what the user had typed', typed, newest.replace(' at night, and', ','), 20_000, newest],
  ['has put it in other words', typed, start.replace('moth', 'moth flies only after dark'), 20_000, newest],
  [
    'has reworded it all',
    noted,
    `${start}\nWhen does the boat leave? Who has the key?\n`,
    45_000,
    noted[1]!.source,
  ],
  [
    'writes of other things in many of the same words',
    noted,
    `${start}\nThe stall has a new key. Ask who comes when it rains, and leave the rest to them.\n`,
    45_000,
    start,
  ],
  [
    'had read it before the user typed word by word, and adds some of these words',
    wordByWord,
    `${start}\nThe rest is for the band to say.\n`,
    37_000,
    start,
  ],
  ['has taken back just that', typed, start, 4000, newest],
  ['has translated all of it', typed, 'Dort hängen vier Plakate.\n\nDie Motte fliegt.\n', 20_000, newest],
  ['takes back others’ words alone', [...typed, others], newest.replace('day', 'noon'), 9000, others.source],
  ['takes back others’ words', [...typed, others], newest.replace('Four', 'Five'), 4000, others.source],
])('somebody who writes a whole text %s', (_, lately, theirs, nowMs, read) => {
  expect(findReadText(lately, theirs, nowMs)).toBe(read);
});
