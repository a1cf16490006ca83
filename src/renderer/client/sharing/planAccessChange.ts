// A change that the user confirmed is written exactly as it was planned, with the token of the list that they saw,
// so the backend refuses it once somebody else has changed that list. A change that needed no confirmation is planned
// again at its turn, and stops if it would need one now.
import type { AccessEntry, AgentAccess } from '../../../contracts/host/botAccess.ts';
import { isAccessShared } from '../../../foundation/model/bots/botSharing.ts';
import { grantsOf, listOf } from './accessEntries.ts';
import { letsSomebodyIn, shareChangeRowsOf } from './accessRows.ts';
import { outcomeOfAccessWrite, UNAVAILABLE } from './accessWriteOutcome.ts';
import type { AccessCommands, AccessWrite, AccessWriteResult } from './accessWrites.ts';
import {
  type AccessConfirmation,
  type AccessList,
  isSameConfirmation,
  type PlannedRows,
  planAccessRows,
} from './planAccessRows.ts';
import { isPublished, type PublishResult } from './publishing.ts';
import type {
  AccessChange,
  ShareAudience,
  ShareConfirmKind,
  SharePlan,
  ShareRunOutcome,
} from './vocabulary.ts';

/**
 * What the caller does after each write, whatever came of it. The change isn't over until that is done. Nothing of the
 * Bot's access is given away here: only the caller knows what else a grant should open.
 */
export type ShareWorkspaceOnGrant = (
  commands: AccessCommands,
  change: AccessChange,
  result: AccessWriteResult,
) => Promise<void>;

export interface AccessPlanContext {
  /** The list that the user sees. */
  known: AgentAccess;
  commands: AccessCommands;
  audience: ShareAudience;
  isGrantsOnly: boolean;
  canPublish: boolean;
  publish(): Promise<PublishResult>;
  /** Also a confirmed add is planned again, since the user's own earlier adds will have moved the token. */
  replansAdds: boolean;
  shareWorkspaceOnGrant?: ShareWorkspaceOnGrant | undefined;
}

const isForOrganization = ({ principal }: AccessEntry) => principal.kind === 'organization';

export function planAccessChange(context: AccessPlanContext, change: AccessChange): SharePlan | null {
  const { known, commands, audience, isGrantsOnly } = context;
  const edit = shareChangeRowsOf(change);
  const mayPublish = audience === 'private' && letsSomebodyIn(edit) && !isGrantsOnly && context.canPublish;
  const drops = mayPublish && known.entries.some(isForOrganization);
  const planOn = (access: AgentAccess, seenAs: ShareAudience): PlannedRows | null => {
    // Publishing lets in all who are on the list. Whoever adds one person doesn't mean the whole organization.
    const entries = access.entries.filter((entry) => !drops || !isForOrganization(entry));
    const list = { ...access, entries };
    const planned = planAccessRows(list, seenAs, edit);
    // Whoever is on the list already still waits for the Bot to be published, which may have failed.
    if (planned || !mayPublish || seenAs === 'shared') return planned;
    return { entries: [...grantsOf({ ...list, teamRowOn: false }).values()], confirmation: null };
  };
  const planned = planOn(known, audience);
  if (!planned) return null;
  const { entries, confirmation } = planned;
  const isWrittenAsPlanned = confirmation !== null && !(change.kind === 'add' && context.replansAdds);

  async function run(): Promise<ShareRunOutcome> {
    let skipReason: 'needs-confirm' | 'unchanged' = 'unchanged';
    let isOvertaken = false;
    const replan = (current: AgentAccess): AccessWrite | null => {
      // A draft's dormant row for all may have been published since. To drop it could lock them out, and to keep it
      // could let them in.
      const hasMoved = current.expectedStateToken !== known.expectedStateToken;
      const isDormant =
        (known.teamRowOn && current.teamRowOn) || (drops && current.entries.some(isForOrganization));
      isOvertaken = hasMoved && audience === 'private' && isDormant;
      if (isOvertaken) return null;
      // A team row that came on since is somebody's decision, and not the dormant one of an unpublished Bot.
      const fresh = planOn(current, current.teamRowOn && !known.teamRowOn ? 'shared' : audience);
      if (!fresh) return null;
      if (fresh.confirmation === null || isSameConfirmation(fresh.confirmation, confirmation))
        return { entries: fresh.entries, expectedStateToken: current.expectedStateToken };
      skipReason = 'needs-confirm';
      return null;
    };
    const asPlanned = () => ({ entries, expectedStateToken: known.expectedStateToken });
    const result = await commands.update(isWrittenAsPlanned ? asPlanned : replan, {
      resendsUnsettled: isGrantsOnly,
    });
    await context.shareWorkspaceOnGrant?.(commands, change, result);
    if (isOvertaken) return { kind: 'failed', reason: 'changed' };
    // Removing somebody from an unpublished Bot must not publish it to those who remain.
    const opensBot = mayPublish && result.kind === 'updated' && isAccessShared(result.access);
    if (opensBot && !isPublished(await context.publish())) return UNAVAILABLE;
    return outcomeOfAccessWrite(result, { isStrict: isGrantsOnly, skipReason });
  }

  const isOwnerAlone = !isAccessShared({ ...listOf(entries), creatorUserId: known.creatorUserId });
  return {
    confirm: isOwnerAlone ? 'only-you' : confirmKindOf(confirmation),
    endsManaging: confirmation?.endsManaging === true,
    run,
  };
}

const NOBODY: AccessList = { entries: [], teamRowOn: false, creatorUserId: null };

/** The first share of a private Bot. `moveToTeam` gives it an access list, and resolves to that list's commands. */
export function planFirstShare(
  moveToTeam: () => Promise<AccessCommands | null>,
  change: AccessChange,
  shareWorkspaceOnGrant?: ShareWorkspaceOnGrant,
): SharePlan | null {
  const planned = planAccessRows(NOBODY, 'private', shareChangeRowsOf(change));
  if (!planned) return null;
  return {
    confirm: confirmKindOf(planned.confirmation),
    run: async () =>
      writePrivateAccessChange(await moveToTeam(), change, planned.confirmation, shareWorkspaceOnGrant),
  };
}

async function writePrivateAccessChange(
  commands: AccessCommands | null,
  change: AccessChange,
  confirmed: AccessConfirmation | null,
  shareWorkspaceOnGrant: ShareWorkspaceOnGrant | undefined,
): Promise<ShareRunOutcome> {
  if (!commands || !(await commands.loaded())) return UNAVAILABLE;
  let isOvertaken = false;
  const result = await commands.update(
    (current) => {
      const fresh = planAccessRows(current, 'private', shareChangeRowsOf(change));
      if (!fresh) return null;
      const isUnconfirmed = fresh.confirmation !== null && !isSameConfirmation(fresh.confirmation, confirmed);
      // Planned for a private Bot, the write would drop a team row that somebody has turned on.
      isOvertaken = isUnconfirmed || current.teamRowOn;
      return isOvertaken ? null : { entries: fresh.entries, expectedStateToken: current.expectedStateToken };
    },
    { resendsUnsettled: true },
  );
  await shareWorkspaceOnGrant?.(commands, change, result);
  return isOvertaken
    ? { kind: 'failed', reason: 'changed' }
    : outcomeOfAccessWrite(result, { isStrict: true });
}

function confirmKindOf(confirmation: AccessConfirmation | null): ShareConfirmKind | null {
  switch (confirmation?.kind) {
    case undefined:
      return null;
    case 'limit-to-list':
      return 'make-private';
    case 'use-removal':
      return 'remove-access';
    case 'manager-add':
      return confirmation.subject.startsWith('person:') ? 'add-manager' : 'everyone-in-manager';
    case 'manager-removal':
      return 'remove-manager';
    case 'team-manager-add':
      return 'everyone-manager';
  }
}
