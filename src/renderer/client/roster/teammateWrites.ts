import { createKeyedTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import { type AgentRow, fieldsOf } from './agentRow.ts';
import type { ProfileEdits } from './profileEdits.ts';
import { changedFieldsOf, type IdentityFields, type ProfileFields } from './profilePatches.ts';
import { type ProfileWrites, picturePatchOf } from './profileWrites.ts';
import type { RosterContext } from './rosterContext.ts';
import { isManageRefusal } from './writeFailures.ts';

export interface TeammateIdentityWrite {
  id: string;
  profile: ProfileFields;
  dispatch(changed: IdentityFields): Promise<unknown>;
}

export interface TeammateRosterWrites extends ProfileWrites {
  runTeammateIdentityWrite(write: TeammateIdentityWrite): Promise<AgentRow | null>;
  setViewerCanManage(id: string, viewerCanManage: boolean): void;
}

export interface TeammateWriteDeps extends Pick<TeammateRosterWrites, 'setViewerCanManage'> {
  edits: ProfileEdits;
  own: ProfileWrites;
}

/** A teammate's Bot isn't in the user's box, so only the backend is written. Writes to other Bots are left to `own`. */
export function createTeammateRosterWrites(
  context: RosterContext,
  { edits, own, setViewerCanManage }: TeammateWriteDeps,
): TeammateRosterWrites {
  const teammateServerId = (id: string) => {
    const row = context.rowOf(id);
    return row?.viewerIsOwner === false ? row.serverId : undefined;
  };

  const oneAtATime = createKeyedTaskQueue();
  const runTeammateIdentityWrite = async ({ id, profile, dispatch }: TeammateIdentityWrite) => {
    const changed = changedFieldsOf(profile, context.rowOf(id) ?? {});
    const pin = { ...changed, ...fieldsOf(profile, ['avatarDataUrl']) };
    const write = async () => {
      if (!context.scope.aborted) await dispatch(changed);
    };
    const row = await edits.run(id, pin, () => oneAtATime.run(id, write));
    context.refreshTeamAgents();
    return row;
  };

  const writeBackend = (
    id: string,
    serverId: string,
    profile: ProfileFields,
    avatarPngBase64?: string | null,
  ) =>
    runTeammateIdentityWrite({
      id,
      profile,
      async dispatch(changed) {
        try {
          await context.desktop.updateOrvoBotAgent({
            serverId,
            ...changed,
            ...withoutAbsent({ avatarPngBase64 }),
          });
        } catch (error) {
          if (isManageRefusal(error)) setViewerCanManage(id, false);
          throw error;
        }
      },
    });

  return {
    runTeammateIdentityWrite,
    setViewerCanManage,
    updateAgent(id, profile, options) {
      const serverId = teammateServerId(id);
      return serverId ? writeBackend(id, serverId, profile) : own.updateAgent(id, profile, options);
    },
    setAgentAvatarBytes(request) {
      const { id, pngBase64 } = request;
      const serverId = teammateServerId(id);
      if (!serverId) return own.setAgentAvatarBytes(request);
      return writeBackend(id, serverId, picturePatchOf(pngBase64), pngBase64 || null);
    },
  };
}
