import {
  nonBlankText,
  nonEmptyText,
  number,
  text,
  textMatching,
} from '../../foundation/validate/namedValidators.ts';
import { type RpcValidator, rpcObject, rpcOptional } from '../../foundation/validate/rpcValidator.ts';

const limit = rpcOptional(number);
/** The guid of the last item of the page before. */
const before = rpcOptional(nonEmptyText);
const instant = textMatching('ISO 8601 date', (value) => !Number.isNaN(Date.parse(value)));

export const OP_SHAPES = {
  findChats: rpcObject({ displayName: rpcOptional(text), handle: rpcOptional(text), limit }),
  items: rpcObject({ chatGuid: nonEmptyText, limit, before }),
  search: rpcObject({ needle: nonEmptyText, limit, before }),
  activity: rpcObject({ since: instant, until: rpcOptional(instant) }),
  fetchAttachment: rpcObject({ messageGuid: nonEmptyText, attachmentGuid: nonEmptyText }),
  findContacts: rpcObject({ query: nonBlankText }),
};

export function checkedOp<T>(shape: RpcValidator<T>, op: unknown): T {
  const checked = shape.check(op, []);
  if (!checked.ok) throw new Error('invalid_messages_op');
  return checked.value;
}
