import { expect, test, vi } from 'vitest';
import { createTexts } from '../../src/foundation/messages/texts.ts';
import { compileMessage, messageIdOf } from './compileMessages.ts';

test.each([
  ['Drag Bots here', '+/x6DF'],
  ['{name} is waiting for you', 'hZGxYA'],
  ['Sent {totalPhrase} · {breakdown}', 'WdnQLm'],
  ['Settings…', 'uVbUP8'],
  ['Quit {0}', 'n02Ulq'],
])('"%s" keeps its id', (text, id) => expect(messageIdOf(text)).toBe(id));

const bots = '{count, plural, =0 {Delete} one {Delete} other {Delete # Bots}}';
const due =
  'Every {span} on the {week, select, first {first} other {last}}{day, select, any {} other { {day}}}';
const cases: [string, Record<string, string | number>, string][] = [
  [bots, { count: 0 }, 'Delete'],
  [bots, { count: 1 }, 'Delete'],
  [bots, { count: 1234 }, 'Delete 1,234 Bots'],
  [due, { span: 'month', week: 'first', day: 'Monday' }, 'Every month on the first Monday'],
  [due, { span: 'month', week: 'constructor', day: 'any' }, 'Every month on the last'],
  ["#{pr}: it's {name}'s, '{not}' an argument", { pr: 7, name: 'Ada' }, "#7: it's Ada's, {not} an argument"],
  ['{kind, select, a {{n, plural, one {# hour} other {# hours}}} other {}}', { kind: 'a', n: 2 }, '2 hours'],
];

test.each(cases)('fills %s with %o', (source, values, want) => {
  const texts = createTexts([{ locale: 'en', messages: { id: compileMessage(source) } }]);
  expect(texts.say('id', values)).toBe(want);
});

test("missing translations show in English, with English plurals and the language's number format", () => {
  const report = vi.spyOn(console, 'error').mockReturnValue();
  const files = compileMessage('{n, plural, one {# file} other {# files}}');
  const texts = createTexts([
    { locale: 'fr', messages: { back: ['Retour'] } },
    { locale: 'en', messages: { back: ['Back'], files } },
  ]);
  const said = ['back', 'files', 'files', 'gone'].map((id) => texts.say(id, { n: 0 }));
  expect(said).toEqual(['Retour', '0 files', '0 files', 'gone']);
  expect(texts.say('files', { n: 1.5 })).toBe('1,5 files');
  // Only the id that no catalog has is a fault.
  expect(report).toHaveBeenCalledTimes(1);
});

test.each(['{n, number}', '{n, plural, one {x}', '{n, plural, offset:1 other {#}}'])(
  '"%s" does not compile',
  (text) => expect(() => compileMessage(text)).toThrow(),
);
