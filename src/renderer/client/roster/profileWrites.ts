import { onAbort } from '../../../foundation/timing/abort.ts';
import { createBackoffReader } from '../reads/backoffReader.ts';
import type { SourceCallOptions } from '../transport/source.ts';
import { type AgentRow, fieldsOf, isServerHosted } from './agentRow.ts';
import { createServerFirstWrite } from './identityWrite.ts';
import type { EditOptions, ProfileEdits } from './profileEdits.ts';
import { readNewestRow } from './newestRow.ts';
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
  const { source, clock, scope } = context;
  const writeServerFirst = createServerFirstWrite(context);
  /** The backend has them, the box doesn't. */
  const heldPictures = new Map<string, PictureRequest>();
  /** Held edits, by their Bot, and pictures that are on their way again. */
  const resends = new Set<string | PictureRequest>();

  const rereadIfServerHosted = (id: string) => {
    if (isServerHosted(context.rowOf(id))) context.refreshServerRoster();
  };

  /**
   * A name goes out with the description, and the other way round. Another device may have changed the one that the
   * user hasn't touched.
   */
  const onNewest = (id: string, profile: IdentityFields) => {
    const [shown, listed] = [context.rowOf(id), context.listedRow(id)];
    const untouched = (['name', 'description'] as const).filter(
      (field) => shown && profile[field] === shown[field] && shown[field] === listed?.[field],
    );
    return async (): Promise<IdentityFields> => {
      const newest = untouched.length === 1 && (await readNewestRow(context, id).catch(() => undefined));
      return newest ? { ...profile, ...fieldsOf(newest, untouched) } : profile;
    };
  };

  const sendProfile = async (
    id: string,
    readProfile: () => Promise<IdentityFields>,
    changed: IdentityFields,
    options?: SourceCallOptions,
  ) => {
    await writeServerFirst({
      id,
      fields: changed,
      async boxStep(serverHolds) {
        const profile = await readProfile();
        if (!scope.aborted) await source.updateAgent({ id, profile, serverHolds }, options);
      },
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
        retries.evaluate();
        reportWriteFailure(error);
      },
    });
    rereadIfServerHosted(request.id);
  };

  const resendProfile = async (id: string) => {
    const held = edits.overrides.patchesOf(id)?.filter(({ state }) => state.kind === 'held') ?? [];
    const row = context.rowOf(id);
    if (!row || resends.has(id)) return;
    // As the row shows them, so that a later edit of the same field isn't undone.
    const fields = fieldsOf(
      row,
      IDENTITY_FIELDS.filter((field) => held.some(({ pin }) => pin[field] !== undefined)),
    );
    resends.add(id);
    try {
      await sendProfile(id, async () => fields, fields, { demand: 'background' });
      edits.overrides.settle(id, held, 'confirm');
    } catch (error) {
      if (!isTransportFailure(error)) edits.overrides.settle(id, held, 'rollback');
      reportWriteFailure(error);
    } finally {
      resends.delete(id);
      context.publish();
      retries.evaluate();
    }
  };

  const resendPicture = async (request: PictureRequest) => {
    if (resends.has(request)) return;
    resends.add(request);
    const isOver = await source
      .setAgentAvatarBytes({ ...request, serverHoldsPicture: true }, { demand: 'background' })
      .then(
        () => true,
        (error: unknown) => {
          reportWriteFailure(error);
          return !isTransportFailure(error);
        },
      );
    if (isOver && heldPictures.get(request.id) === request) heldPictures.delete(request.id);
    resends.delete(request);
    retries.evaluate();
  };

  const resendHeld = (isReachable: (id: string) => boolean) => {
    for (const id of edits.overrides.idsWithHeldPatches()) if (isReachable(id)) void resendProfile(id);
    for (const request of heldPictures.values()) if (isReachable(request.id)) void resendPicture(request);
  };
  /** A box that fails a single call stays connected, so no new list comes that would send it again. */
  const retries = createBackoffReader({
    name: 'held-edits',
    clock,
    facts: () => ({
      // A Bot that was deleted meanwhile needs nothing any more.
      isStale: [...heldPictures.keys(), ...edits.overrides.idsWithHeldPatches()].some(context.rowOf),
      isInFlight: resends.size > 0,
    }),
    isOnline: () => true,
    retry: () => resendHeld(() => true),
  });
  onAbort(scope, retries.dispose);

  return {
    writes: {
      updateAgent(id, profile, options) {
        const changed = changedFieldsOf(profile, context.rowOf(id) ?? {});
        const readProfile = onNewest(id, profile);
        const send = () => sendProfile(id, readProfile, changed);
        return edits.run(id, changed, send, options).finally(retries.evaluate);
      },
      setAgentAvatarBytes: ({ id, pngBase64 }) =>
        edits.run(id, picturePatchOf(pngBase64), () => sendPicture({ id, pngBase64: pngBase64 || null })),
    },
    resendHeld,
  };
}
