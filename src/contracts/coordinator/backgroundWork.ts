import { nonEmptyText, number, text } from '../../foundation/validate/namedValidators.ts';
import { type Checked, rpcObject, rpcOptional } from '../../foundation/validate/rpcValidator.ts';
import { readableIn } from './readableIn.ts';

/** A helper that a Bot has begun, and that runs now. */
const subagent = rpcObject({
  subagentId: nonEmptyText,
  subagentType: text,
  title: text,
  startedAtMs: number,
  /** From this time on, the work may have ended without a report. */
  freshUntilMs: rpcOptional(number),
});
export type Subagent = Checked<typeof subagent>;

export const subagentsIn = (list: readonly unknown[]): Subagent[] => readableIn(list, subagent);

/** Anything that a Bot has left running: a subagent, a command, a cloud agent. */
const asyncTask = rpcObject({
  kind: text,
  id: nonEmptyText,
  label: text,
  /** Given where the label is a stock phrase, which the pages say in the user's language. */
  labelKind: rpcOptional(text),
  labelParams: rpcOptional(rpcObject({ id: rpcOptional(text) })),
  /** `running`, `succeeded`, `failed`, `stopped` or `interrupted`. */
  status: text,
  startedAtMs: number,
});
export type AsyncTask = Checked<typeof asyncTask>;

export const asyncTasksIn = (list: readonly unknown[]): AsyncTask[] => readableIn(list, asyncTask);
