import { createKeyedTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import { isServerHosted } from './agentRow.ts';
import { IDENTITY_FIELDS, type IdentityFields } from './profilePatches.ts';
import type { RosterContext } from './rosterContext.ts';
import { isBackendUnreached, isNotOffered, isTransportFailure, reportWriteFailure } from './writeFailures.ts';

/** What the backend has stored already, so that the box doesn't send it there again. */
export interface ServerHolds {
  fields: (typeof IDENTITY_FIELDS)[number][];
  picture: boolean;
  savedAtMs?: number;
}

export interface IdentityWrite {
  id: string;
  /** The fields that change. */
  fields?: IdentityFields;
  /** Null takes the picture away. */
  avatarPngBase64?: string | null;
  boxStep(serverHolds: ServerHolds): Promise<unknown>;
  /** The backend has the change, so the write has succeeded whatever the box says. */
  onLateFailure(error: unknown): void;
}

/**
 * Writes a server's Bot to the backend first, and to the box after. Each write may carry the whole profile, so an
 * earlier one that arrived late would undo a later one: a Bot's writes take turns.
 */
export function createServerFirstWrite(context: RosterContext): (write: IdentityWrite) => Promise<void> {
  const { desktop, scope } = context;
  const oneAtATime = createKeyedTaskQueue();
  const boxOnly = async ({ boxStep }: IdentityWrite) => {
    if (scope.aborted) return;
    await boxStep({ fields: [], picture: false });
  };

  const writeBoth = async (write: IdentityWrite, serverId: string) => {
    const { fields: changed = {}, avatarPngBase64 } = write;
    const fields = IDENTITY_FIELDS.filter((field) => changed[field] !== undefined);
    const picture = avatarPngBase64 !== undefined;
    if (scope.aborted) return;
    if (fields.length === 0 && !picture) return boxOnly(write);

    let updatedAtMs: number;
    try {
      ({ updatedAtMs } = await desktop.updateOrvoBotAgent({
        serverId,
        ...changed,
        ...withoutAbsent({ avatarPngBase64 }),
      }));
    } catch (error) {
      // What the backend refused must not get in through the box.
      if (scope.aborted || !mayFallBack(error)) throw error;
      reportWriteFailure(error);
      return boxOnly(write);
    }
    if (scope.aborted) return;
    await write
      .boxStep({ fields, picture, ...(updatedAtMs > 0 && { savedAtMs: updatedAtMs }) })
      .catch(write.onLateFailure);
  };

  return (write) => {
    const row = context.rowOf(write.id);
    const serverId = isServerHosted(row) && row?.viewerIsOwner !== false ? row?.serverId : undefined;
    return oneAtATime.run(write.id, () => (serverId ? writeBoth(write, serverId) : boxOnly(write)));
  };
}

const mayFallBack = (error: unknown) =>
  isNotOffered(error) || isTransportFailure(error) || isBackendUnreached(error);
