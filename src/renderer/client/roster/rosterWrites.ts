import type { Cell } from '../../../foundation/resources/cell.ts';
import type { SliceRegistry } from '../persistence/sliceRegistry.ts';
import { type AgentRow, isOwn, isServerHosted } from './agentRow.ts';
import { type CreationWrites, createCreationWrites } from './creation.ts';
import { createGroupPeopleWrites, type GroupPeopleWrites } from './groupPeople.ts';
import { createDeletions, type DeletionWrites } from './deletion.ts';
import { createFieldWrites, type FieldWrites } from './fieldWrites.ts';
import { createNameSeeding, type NameSeeding } from './nameSeeding.ts';
import { createProfileEdits } from './profileEdits.ts';
import { createProfileWrites } from './profileWrites.ts';
import type { RosterContext } from './rosterContext.ts';
import type { ServerHiddenTracker } from './serverHidden.ts';
import { createSharing, type InPlaceShare, type SharingWrites } from './sharing.ts';
import { createSidebarWrites, type SidebarWrites } from './sidebarWrites.ts';
import { createTeammateRosterWrites, type TeammateRosterWrites } from './teammateWrites.ts';
import { createUnsentSettings } from './unsentSettings.ts';
import { createVoices, type VoiceWrites } from './voiceWrites.ts';

export interface RosterWrites
  extends CreationWrites,
    GroupPeopleWrites,
    DeletionWrites,
    FieldWrites,
    TeammateRosterWrites,
    NameSeeding,
    SidebarWrites,
    VoiceWrites,
    SharingWrites {}

export interface RosterWritesDeps extends Pick<TeammateRosterWrites, 'setViewerCanManage'> {
  registry: SliceRegistry;
  seeds: Map<string, AgentRow>;
  serverHidden: ServerHiddenTracker;
  inPlaceShares: Cell<ReadonlyMap<string, InPlaceShare>>;
  onDeleted(ids: readonly string[]): void;
}

/** All writes of one account, and the layers by which they show before the sources do. */
export function createRosterWrites(context: RosterContext, deps: RosterWritesDeps) {
  const edits = createProfileEdits(context);
  const profiles = createProfileWrites(context, edits);
  const fields = createFieldWrites(context);
  const sidebar = createSidebarWrites(context, deps.serverHidden);
  const deletions = createDeletions(context, deps.onDeleted);
  const voices = createVoices(context);
  const sharing = createSharing(context, deps.inPlaceShares);
  const writes: RosterWrites = {
    ...createCreationWrites(context, deps.seeds),
    ...createGroupPeopleWrites(context),
    ...createTeammateRosterWrites(context, {
      edits,
      own: profiles.writes,
      setViewerCanManage: deps.setViewerCanManage,
    }),
    ...createNameSeeding(context, edits),
    ...deletions.writes,
    ...fields.writes,
    ...sidebar.writes,
    ...voices.writes,
    ...sharing.writes,
  };
  return {
    writes,
    layers: [sharing.layer, edits.layer, voices.layer, sidebar.layer, ...fields.layers],
    deletions,
    voices,
    sharing,
    unsent: {
      box: createUnsentSettings(context, {
        slice: deps.registry.register('unsent-bot-settings'),
        writes,
        isTheirs: (row) => !isServerHosted(row),
      }),
      server: createUnsentSettings(context, {
        slice: deps.registry.register('unsent-server-bot-settings'),
        writes,
        isTheirs: (row) => isServerHosted(row) && isOwn(row),
      }),
    },
    /** For the Bots of a source that has just answered. */
    resendHeld(isReachable: (id: string) => boolean) {
      profiles.resendHeld(isReachable);
      sidebar.resendUnsent(isReachable);
    },
    /** Teammates' Bots are listed elsewhere than the user's own, and only this choice about them is held. */
    resendHidden: sidebar.resendUnsent,
  };
}
