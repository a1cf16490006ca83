import { anyValue, flag, number, text } from '../../foundation/validate/namedValidators.ts';
import {
  type Checked,
  rpcArray,
  rpcObject,
  rpcOptional,
  rpcRecord,
} from '../../foundation/validate/rpcValidator.ts';

/** `trigger` is `manual` for a run that the user began; `status` is `running`, `ok` or `error`. */
const routineRun = rpcObject({ id: text, trigger: text, status: text, startedAt: number });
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
  /** Newest first. */
  runs: rpcArray(routineRun),
  /** Absent where the viewer may do everything. */
  viewerCapabilities: rpcOptional(rpcObject({ canToggle: flag, canEdit: flag, canDelete: flag })),
});
export type Routine = Checked<typeof routineRecord>;

/** One that doesn't read is left out, and doesn't cost the others. */
export const routinesIn = (list: readonly unknown[]): Routine[] =>
  list.flatMap((item) => {
    const checked = routineRecord.check(item, []);
    return checked.ok ? [checked.value] : [];
  });

/** The key is null until it has been issued. */
export interface WebhookCredential {
  url: string;
  key: string | null;
}
