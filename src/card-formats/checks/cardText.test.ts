import { expect, test } from 'vitest';
import { type CardTextKind, cardTextProblemOf } from './cardText.ts';

test.each<[string, CardTextKind, string[]]>([
  ['From shop.example &amp; **us**', 'text', []],
  [
    'a\n**b** `c` **d**',
    'plain-words',
    ['x must be one line.', 'x must be plain words with no markdown; drop ** `.'],
  ],
  [
    'a\u202eb',
    'text',
    ['x has hidden or special characters (U+202E); send plain words with ordinary spaces.'],
  ],
  ['Ben & Søn’s', { kind: 'name', example: 'Alder' }, []],
  [
    'See shop.example&nbsp;',
    'headline',
    [
      'x must be plain words with no HTML entities; drop &nbsp;.',
      'x names a site (shop.example); send plain words without it. The card shows the site.',
    ],
  ],
])('checks the card text %j as %j', (text, kind, problems) =>
  expect(cardTextProblemOf('x', text, kind)).toEqual(problems),
);
