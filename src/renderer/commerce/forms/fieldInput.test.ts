import { expect, test } from 'vitest';
import { fieldInputOf } from './fieldInput.ts';

test.each([
  [{ type: 'text' }, '4000 0566 5566 5556', 'password off'],
  [{ type: 'text' }, '4000 0566 5566 5557', 'text on'],
  [{ type: 'number', secret: true }, '', 'password off'],
  [{ type: 'text', secret: true, label: 'Your passphrase' }, '', 'password current-password'],
  [{ type: 'of a newer Bot', secret: true }, '', 'password off'],
  [{ type: 'email' }, '', 'text username'],
])('beside a password, a field %o holding "%s" is typed as "%s"', (traits, value, typedAs) => {
  const field = { id: 'a', label: 'A', ...traits };
  const { type, autoComplete } = fieldInputOf(
    field,
    [field, { id: 'b', label: 'B', type: 'password' }],
    value,
  );
  expect(`${type} ${autoComplete}`).toBe(typedAs);
});
