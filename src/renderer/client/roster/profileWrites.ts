import { type AgentRow, fieldsOf, isServerHosted } from './agentRow.ts';
import { createServerFirstWrite } from './identityWrite.ts';
import type { EditOptions, ProfileEdits } from './profileEdits.ts';
import {
  changedFieldsOf,
  IDENTITY_FIELDS,
  type IdentityFields,
  type ProfileFields,
} from './profilePatches.ts';
import type { RosterContext } from './rosterContext.ts';
import { isTransportFailure, reportWriteFailure } from './writeFailures.ts';

export interface PictureRequest {
  id: string;
  /** Empty or null takes the picture away. */
  pngBase64: string | null;
}

/** They answer with the row afterwards, and reject with the reason when the edit was taken back. */
export interface ProfileWrites {
  updateAgent(id: string, profile: IdentityFields, options?: EditOptions): Promise<AgentRow | null>;
  setAgentAvatarBytes(request: PictureRequest): Promise<AgentRow | null>;
}

export const picturePatchOf = (pngBase64: string | null): ProfileFields => ({
  avatarDataUrl: pngBase64 ? `data:image/png;base64,${pngBase64}` : null,
});

/** The writes for the user's own Bots. `resendHeld` sends what didn't get through. */
export function createProfileWrites(
  context: RosterContext,
  edits: ProfileEdits,
): { writes: ProfileWrites; resendHeld(isReachable: (id: string) => boolean): void } {
  const { source } = context;
  const writeServerFirst = createServerFirstWrite(context);
  /** The backend has them, the box doesn't. */
  const heldPictures = new Map<string, PictureRequest>();
  const redispatchesInFlight = new Set<string>();

  const rereadIfServerHosted = (id: string) => {
    if (isServerHosted(context.rowOf(id))) context.refreshServerRoster();
  };

  const sendProfile = async (id: string, profile: IdentityFields, changed: IdentityFields) => {
    await writeServerFirst({
      id,
      fields: changed,
      boxStep: (serverHolds) => source.updateAgent({ id, profile, serverHolds }),
      onLateFailure: reportWriteFailure,
    });
    rereadIfServerHosted(id);
  };

  const sendPicture = async (request: PictureRequest) => {
    await writeServerFirst({
      id: request.id,
      avatarPngBase64: request.pngBase64,
      boxStep({ picture }) {
        heldPictures.delete(request.id);
        return source.setAgentAvatarBytes({ ...request, ...(picture && { serverHoldsPicture: true }) });
      },
      onLateFailure(error) {
        if (isTransportFailure(error)) heldPictures.set(request.id, request);
        reportWriteFailure(error);
      },
    });
    rereadIfServerHosted(request.id);
  };

  const resendProfile = async (id: string) => {
    const held = edits.overrides.patchesOf(id)?.filter(({ state }) => state.kind === 'held') ?? [];
    const row = context.rowOf(id);
    if (!row || redispatchesInFlight.has(id)) return;
    // As the row shows them, so that a later edit of the same field isn't undone.
    const fields = fieldsOf(
      row,
      IDENTITY_FIELDS.filter((field) => held.some(({ pin }) => pin[field] !== undefined)),
    );
    redispatchesInFlight.add(id);
    try {
      await sendProfile(id, fields, fields);
      edits.overrides.settle(id, held, 'confirm');
    } catch (error) {
      if (!isTransportFailure(error)) edits.overrides.settle(id, held, 'rollback');
      reportWriteFailure(error);
    } finally {
      redispatchesInFlight.delete(id);
      context.publish();
    }
  };

  const resendPicture = async (request: PictureRequest) => {
    try {
      await source.setAgentAvatarBytes({ ...request, serverHoldsPicture: true }, { demand: 'background' });
    } catch (error) {
      reportWriteFailure(error);
      if (isTransportFailure(error)) return;
    }
    if (heldPictures.get(request.id) === request) heldPictures.delete(request.id);
  };

  return {
    writes: {
      updateAgent(id, profile, options) {
        const changed = changedFieldsOf(profile, context.rowOf(id) ?? {});
        return edits.run(id, changed, () => sendProfile(id, profile, changed), options);
      },
      setAgentAvatarBytes: ({ id, pngBase64 }) =>
        edits.run(id, picturePatchOf(pngBase64), () => sendPicture({ id, pngBase64: pngBase64 || null })),
    },
    resendHeld(isReachable) {
      for (const id of edits.overrides.idsWithHeldPatches()) if (isReachable(id)) void resendProfile(id);
      for (const request of heldPictures.values()) if (isReachable(request.id)) void resendPicture(request);
    },
  };
}
