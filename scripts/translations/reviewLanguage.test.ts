import { expect, test } from 'vitest';
import { faultOf } from './compareMessages.ts';
import { reviewerOf } from './reviewLanguage.ts';

const files = '{n, plural, one {# file} other {# files}}';

test.each([
  ['arguments in another order', '{a} to <0>{b}</0>', '<0>{b}</0> von {a}', 'de', null],
  ['more plural forms', files, '{n, plural, =0 {لا} two {ملفان} few {# ملفات} other {# ملف}}', 'ar', null],
  ['a renamed argument', 'Hi {name}', 'Hallo {Name}', 'de', 'lacks {name}, adds {Name}'],
  ['an argument lost to an apostrophe', 'Of {name}', "D'{name}'", 'fr', 'lacks {name}'],
  ['a tag that is never closed', '<0>Terms</0>', '<0>AGB', 'de', 'lacks </0>'],
  ['an argument inside a form', '{n, plural, other {# in {x}}}', '{n, plural, other {#}}', 'de', 'lacks {x}'],
  ['a plural of what may be no number', '{n}', '{n, plural, other {#}}', 'de', 'adds {n, plural}'],
  ['no form for most numbers', files, '{n, plural, one {# Datei}}', 'de', 'lacks the form "other"'],
  ['a form of another language', files, '{n, plural, few {#} other {#}}', 'de', 'has a form "few"'],
  [
    'a translated case',
    '{k, select, on {A} other {B}}',
    '{k, select, an {A} other {B}}',
    'de',
    'lacks {k, select, on}',
  ],
  ['broken syntax', 'Hi {name}', 'Hallo {name', 'de', 'isn’t a valid message'],
])('reviews a translation with %s', (_, english, translation, locale, fault) => {
  expect(faultOf(english, translation, locale)).toEqual(fault && expect.stringContaining(fault));
});

test('only sound translations are used; missing and stale ones are no faults', () => {
  const english = [
    { id: 'back', text: 'Back', context: '', file: 'a' },
    { id: 'card', text: 'Back', context: 'card', file: 'a' },
    { id: 'hi', text: 'Hi {name}', context: '', file: 'a' },
    { id: 'open', text: 'Open', context: '', file: 'a' },
    { id: 'open', text: 'Open', context: '', file: 'b' },
  ];
  const translations = [
    ['Back', 'Zurück'],
    ['Back || card', 'Rückseite'],
    ['Back', 'Retour'],
    ['Hi {name}', 'Hallo'],
    ['Gone', 'Weg'],
  ].map(([key, text]) => ({ locale: 'de', file: 'de/a.json', key: key!, text: text! }));
  const { sound, missing, stale, faults } = reviewerOf(english)(translations);
  expect(Object.fromEntries(sound)).toEqual({ back: 'Zurück', card: 'Rückseite' });
  expect(missing.map(({ id }) => id)).toEqual(['hi', 'open']);
  expect(stale.map(({ key }) => key)).toEqual(['Gone']);
  expect(faults).toEqual([expect.stringContaining('another file'), expect.stringContaining('lacks {name}')]);
});
