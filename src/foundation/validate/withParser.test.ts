import { expect, test, vi } from 'vitest';
import { rpcNumber, rpcObject, rpcOptional, type RpcValidator, rpcValidator } from './rpcValidator.ts';
import { INVALID, withParser } from './withParser.ts';

const parserOf = <T>(answer: T | typeof INVALID) => vi.fn((_value: unknown) => answer);

test('a value that the fast parser accepts isn’t checked again', () => {
  const own = vi.fn(rpcNumber().check);
  const fast = withParser(rpcValidator('number', own), () => 7);
  expect(fast.check('seven', [])).toEqual({ ok: true, value: 7 });
  expect(fast['~standard'].validate('seven')).toEqual({ value: 7 });
  expect(own).not.toHaveBeenCalled();
});

test('a value that the fast parser refuses is checked by the validators alone, at every level', () => {
  const inner = parserOf<number>(INVALID);
  const outer = parserOf<{ a?: number }>(INVALID);
  const fast = withParser(rpcObject({ a: rpcOptional(withParser(rpcNumber(), inner)) }), outer);

  expect(fast.check({ a: 'x' }, [])).toEqual({
    ok: false,
    path: ['a'],
    expected: 'number',
    received: 'string',
  });
  expect(fast.check({ a: 1, b: 2 }, [])).toEqual({ ok: true, value: { a: 1 } });
  expect(outer).toHaveBeenCalledTimes(2);
  expect(inner).not.toHaveBeenCalled();
  fast.fields.a.check(1, []);
  expect(inner).toHaveBeenCalledOnce();
});

test('a new fast parser replaces the one before', () => {
  const first = parserOf<number>(1);
  const fast = withParser(rpcOptional(withParser(rpcNumber(), first)), () => INVALID);
  expect(fast.optional).toBe(true);
  expect(fast.check(2, [])).toEqual({ ok: true, value: 2 });
  expect(first).not.toHaveBeenCalled();
});

test('a validator that holds itself is refused', () => {
  const fields: Record<string, RpcValidator<unknown>> = {};
  const node = { ...rpcObject({}), fields };
  fields.next = node;
  expect(() => withParser(node, () => INVALID)).toThrow('reference cycle');
});
