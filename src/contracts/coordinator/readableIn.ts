import {
  accepted,
  refused,
  type RpcValidator,
  rpcValidator,
  valueKindOf,
} from '../../foundation/validate/rpcValidator.ts';

/** An item that can't be read is left out, and doesn't cost the others. */
export const readableIn = <Item>(list: readonly unknown[], form: RpcValidator<Item>): Item[] =>
  list.flatMap((item) => {
    const checked = form.check(item, []);
    return checked.ok ? [checked.value] : [];
  });

/** A list within a record. Items that can't be read don't cost the record either. */
export const arrayOfReadable = <Item>(form: RpcValidator<Item>): RpcValidator<Item[]> =>
  rpcValidator('array', (value, path) =>
    Array.isArray(value) ? accepted(readableIn(value, form)) : refused(path, 'array', valueKindOf(value)),
  );
