import { decodeValue, encodeValue } from '../src/foundation/ports/valueCodec.ts';
import {
  rpcArray,
  rpcBoolean,
  rpcNullable,
  rpcNumber,
  rpcObject,
  rpcOptional,
  rpcString,
  rpcUnion,
  rpcLiteral,
} from '../src/foundation/validate/rpcValidator.ts';
import { checkRatio } from './ratio.ts';

/** Checking the arguments of a call must cost less than carrying them to the host. */
const rows = Array.from({ length: 200 }, (_, index) => ({
  id: `row-${index}`,
  name: `A row with a name of ordinary length, number ${index}`,
  kind: index % 2 ? 'document' : 'canvas',
  position: index,
  isPinned: index % 3 === 0,
  note: index % 5 ? null : 'Remember this one',
  owner: { id: `owner-${index % 7}`, teamId: index % 7 },
  tags: ['first', 'second'],
}));

const validator = rpcObject({
  rows: rpcArray(
    rpcObject({
      id: rpcString(),
      name: rpcString(),
      kind: rpcUnion(rpcLiteral('document'), rpcLiteral('canvas')),
      position: rpcNumber(),
      isPinned: rpcBoolean(),
      note: rpcNullable(rpcString()),
      owner: rpcObject({ id: rpcString(), teamId: rpcNumber() }),
      tags: rpcArray(rpcString()),
      color: rpcOptional(rpcString()),
    }),
  ),
});

const argument = { rows };
const carry = () => decodeValue(encodeValue(argument));
const check = () => validator.check(argument, []);

/** The median of many short rounds, taken in turns, so that a busy machine slows both alike. */
const times = { carry: [] as number[], check: [] as number[] };
for (let round = 0; round < 600; round++)
  for (const [name, run] of [
    ['carry', carry],
    ['check', check],
  ] as const) {
    const startedAt = performance.now();
    run();
    times[name].push(performance.now() - startedAt);
  }
// The first rounds find functions that are not compiled yet.
checkRatio('checking 200 rows', 'ms', times.check.slice(200), times.carry.slice(200), 1);
