import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { createHostResource, type HostReadDeps, refreshIfRead } from '../reads/hostReads.ts';

export type TeamInviteTarget = ArgsOf<'getMivrenTeamInviteLink'>;
export type TeamInviteStore = ReturnType<typeof createTeamInviteStore>;
export type InviteLinkResult = { kind: 'success'; link: string } | { kind: 'failed' | 'closed' };

/** Brings others into the selected team. The dialog keeps the team that it was opened for, and ends with it. */
export function createTeamInviteStore(deps: HostReadDeps) {
  const { desktop } = deps;
  const dialog = createCell<TeamInviteTarget | null>(null, { name: 'team-invite' });
  const eligibility = createHostResource(deps, {
    domain: 'team',
    operation: 'getMivrenTeamInviteEligibility',
    read: () => desktop.getMivrenTeamInviteEligibility(),
  });
  const inviteLink = createHostResource(deps, {
    domain: 'team',
    operation: 'getMivrenTeamInviteLink',
    async read() {
      const target = dialog.get();
      return target && (await desktop.getMivrenTeamInviteLink(target)).inviteLink;
    },
  });
  const close = () => {
    dialog.set(null);
    inviteLink.reset();
  };

  return {
    dialog,
    eligibility: eligibility.snapshots,
    inviteLink: inviteLink.snapshots,
    loadEligibility: () => void eligibility.load(),
    open(surface: TeamInviteTarget['surface']) {
      const known = shownValue(eligibility.snapshots.get());
      if (known?.kind === 'eligible') dialog.set({ teamId: known.teamId, surface });
    },
    close,
    async fetchInviteLink(): Promise<InviteLinkResult> {
      const target = dialog.get();
      await (inviteLink.snapshots.get().status === 'failed' ? inviteLink.refresh() : inviteLink.load());
      if (!target || dialog.get() !== target) return { kind: 'closed' };
      const link = shownValue(inviteLink.snapshots.get());
      return link ? { kind: 'success', link } : { kind: 'failed' };
    },
    async sendInvites(emails: string[]) {
      const target = dialog.get();
      return target
        ? desktop.sendMivrenTeamInvites({ ...target, emails })
        : { sent: [], failed: emails, unsure: [] };
    },
    noteTeamChanged() {
      close();
      refreshIfRead(eligibility);
    },
    noteReconnect: () => void eligibility.heal(),
    reset() {
      close();
      eligibility.reset();
    },
    dispose() {
      eligibility.dispose();
      inviteLink.dispose();
    },
  };
}
