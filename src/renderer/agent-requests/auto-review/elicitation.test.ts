import { expect, test } from 'vitest';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { elicitationDefault, type FormValue, readElicitation } from './elicitation.ts';
import { elicitationPropertiesOf } from './elicitationSchema.ts';

const count = { type: 'integer', minimum: 1 };
const email = { type: 'string', format: 'email' };
const several = { type: 'array', maxItems: 1, items: { anyOf: [{ const: 1, title: 'One' }, { const: 2 }] } };

test.each<[object, FormValue, string]>([
  [count, '3', '{"x":3}'],
  [count, ' ', '{}'],
  [count, '12.7', 'Please enter a valid integer for x'],
  [{ anyOf: [count, { type: 'null' }] }, '0', 'x must be at least 1'],
  [{ type: ['null', 'number'], title: 'Size' }, 'abc', 'Please enter a valid number for Size'],
  [email, 'a@b.c', '{"x":"a@b.c"}'],
  [email, 'a@.c', 'Please enter a valid email address for x'],
  [{ enum: [1, 2] }, '2', '{"x":2}'],
  [{ enum: [1, 2] }, undefined, '{}'],
  [{ enum: [1], enumNames: ['One'] }, '2', 'x must be one of: One'],
  [several, ['2'], '{"x":[2]}'],
  [several, ['1', '2'], 'Select at most 1 option for x'],
  [{ type: 'boolean' }, undefined, '{"x":false}'],
])('%j with %j gives %s', (x, value, expected) => {
  const properties = elicitationPropertiesOf({ properties: { x } });
  const { problems, content } = readElicitation(properties, new Map([['x', value]]), texts.get());
  expect(problems.get('x') ?? content).toBe(expected);
});

test('a German’s numbers and dates are read as Germans write them', () => {
  const properties = elicitationPropertiesOf({
    properties: {
      a: { type: 'number' },
      b: count,
      c: { type: 'number', default: 1.125 },
      d: { type: 'number', default: 1.5e-7 },
      e: { type: 'number', maximum: 1.125 },
      f: { type: 'string', format: 'date' },
    },
  });
  const begun = properties.map((each) => [each.id, elicitationDefault(each, { locale: 'de' })] as const);
  const values = new Map([...begun, ['a', '2,5'], ['b', '1.000'], ['e', '2'], ['f', '3.4.2027']]);
  const read = readElicitation(properties, values, { ...texts.get(), locale: 'de' });
  expect(read.content).toBe('{"a":2.5,"b":1000,"c":1.125,"d":1.5e-7,"f":"2027-04-03"}');
  expect(read.problems.get('e')).toBe('e must be at most 1,125');
});

test('a form starts with its valid defaults, and reports missing required fields', () => {
  const properties = elicitationPropertiesOf({
    required: ['a'],
    properties: {
      a: { enum: ['p'], default: 'q' },
      b: { ...several, default: [2, 9] },
      c: { ...count, default: 4 },
    },
  });
  const values = new Map(properties.map((property) => [property.id, elicitationDefault(property)]));
  expect(readElicitation(properties, values, texts.get())).toEqual({
    problems: new Map([['a', 'a is required']]),
    content: '{"b":[2],"c":4}',
  });
});
