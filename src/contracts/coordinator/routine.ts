import { anyValue, flag, number, text } from '../../foundation/validate/namedValidators.ts';
import {
  type Checked,
  rpcNullable,
  rpcObject,
  rpcOptional,
  rpcRecord,
} from '../../foundation/validate/rpcValidator.ts';
import { arrayOfReadable, readableIn } from './readableIn.ts';

/** `trigger` is `manual` for a run that the user began; `status` is `running`, `ok` or `error`. */
const routineRun = rpcObject({ id: text, trigger: text, status: text, startedAt: rpcOptional(number) });
export type RoutineRun = Checked<typeof routineRun>;

const routineRecord = rpcObject({
  id: text,
  name: text,
  prompt: text,
  /** Its `type` says which fields it has. There are more types than this version knows. */
  trigger: rpcRecord(anyValue),
  triggerDescription: text,
  isEnabled: flag,
  createdAt: number,
  nextRunAt: rpcOptional(rpcNullable(number)),
  /** Newest first. */
  runs: arrayOfReadable(routineRun),
  /** Absent where the viewer may do everything. */
  viewerCapabilities: rpcOptional(rpcObject({ canToggle: flag, canEdit: flag, canDelete: flag })),
});
export type Routine = Checked<typeof routineRecord>;

export const routinesIn = (list: readonly unknown[]): Routine[] => readableIn(list, routineRecord);

const routineOfBot = rpcObject({ agentId: text, automation: routineRecord });
export type RoutineOfBot = Checked<typeof routineOfBot>;

export const routinesOfBotsIn = (list: readonly unknown[]): RoutineOfBot[] => readableIn(list, routineOfBot);

export type RerunResult = 'started' | 'already_rerun' | 'starting' | 'not_offered' | 'failed';

/** The key is null until it has been issued. */
export interface WebhookCredential {
  url: string;
  key: string | null;
}
