import type { RpcValidator } from '../../foundation/validate/rpcValidator.ts';

/** An item that doesn't read is left out, and doesn't cost the others. */
export const readableIn = <Item>(list: readonly unknown[], form: RpcValidator<Item>): Item[] =>
  list.flatMap((item) => {
    const checked = form.check(item, []);
    return checked.ok ? [checked.value] : [];
  });
