import type { ReferralOutcome } from '../../../contracts/host/methods/teams.ts';
import type { ReferralStatus } from '../../../contracts/host/usage.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import type { ModuleDeps, ModuleLifecycle } from '../clientModule.ts';
import { createHostResource } from '../reads/hostReads.ts';

export const REFERRAL_GATE = 'tamb_bonfire';

export interface ReferralLink {
  url: string;
  /** Names the link in reports. */
  codeId: string;
}

export interface Referral extends Omit<ReferralStatus, 'inviteUrl' | 'inviteCode'> {
  /** Made when it is first needed. */
  link: ReferralLink | null;
}

export interface ReferralInvite {
  email: string;
  /** One that is sent again under the same key invites once. */
  idempotencyKey: string;
}

/** Where invites go: the backend, or a developer's scenario. */
export interface ReferralEdge {
  readStatus(options: { refresh: boolean }): Promise<ReferralStatus>;
  createLink(): Promise<{ url: string }>;
  sendInvite(invite: ReferralInvite): Promise<ReferralOutcome>;
}

/** Invites to the product, by mail or by a link of the user's own. */
export interface ReferralInviteStore {
  snapshots: CellView<ReadState<Referral>>;
  isDialogOpen: CellView<boolean>;
  isDevScenarioArmed: CellView<boolean>;
  load(): Promise<void>;
  refresh(): Promise<void>;
  createLink(): Promise<ReferralLink>;
  sendInvite(invite: ReferralInvite): Promise<ReferralOutcome>;
  openDialog(): void;
  closeDialog(): void;
  /** Puts another edge in the place of the real one. */
  setDevScenario(edge: ReferralEdge | null): void;
}

const linkFailure = () => new ClientError({ code: 'referral/link-failed', boundary: 'client', retry: null });

const linkOf = (url: string, code = ''): ReferralLink | null => {
  const path = URL.parse(url)?.pathname;
  return path === undefined ? null : { url, codeId: code || (path.split('/').findLast(Boolean) ?? '') };
};

const referralOf = ({ inviteUrl, inviteCode, ...status }: ReferralStatus): Referral => ({
  ...status,
  link: linkOf(inviteUrl, inviteCode),
});

export function createReferralInviteStore(
  deps: Pick<ModuleDeps, 'desktop' | 'clock' | 'reports'>,
): ReferralInviteStore & ModuleLifecycle {
  const { desktop } = deps;
  const realEdge: ReferralEdge = {
    readStatus: (options) => desktop.getMivrenBonfireStatus(options),
    createLink: () => desktop.createMivrenBonfireInvite(),
    sendInvite: (invite) => desktop.sendMivrenBonfireInvite(invite),
  };
  const scenario = createCell<ReferralEdge | null>(null);
  const isDevScenarioArmed = createCell(false, { name: 'referral-scenario' });
  const isDialogOpen = createCell(false, { name: 'referral-dialog' });
  const edge = () => scenario.get() ?? realEdge;
  let wantsFresh = false;
  let linkOnItsWay: Promise<ReferralLink> | null = null;

  const status = createHostResource<Referral>(deps, {
    domain: 'referrals',
    operation: 'getMivrenBonfireStatus',
    quietRevalidation: { isSameValue: structuralEquals },
    read: async () => referralOf(await edge().readStatus({ refresh: wantsFresh })),
  });

  const makeLink = async (): Promise<ReferralLink> => {
    const known = shownValue(status.snapshots.get());
    if (!known) throw linkFailure();
    if (known.link) return known.link;
    const { link } = await status.write(async () => {
      const made = linkOf((await edge().createLink()).url);
      if (!made) throw linkFailure();
      return { ...known, link: made };
    });
    return link;
  };
  const clear = () => {
    linkOnItsWay = null;
    status.reset();
  };

  return {
    snapshots: status.snapshots,
    isDialogOpen,
    isDevScenarioArmed,
    load: status.load,
    refresh: status.refresh,
    createLink() {
      const asked = (linkOnItsWay ??= makeLink().finally(() => {
        if (linkOnItsWay === asked) linkOnItsWay = null;
      }));
      return asked;
    },
    sendInvite: (invite: ReferralInvite) => edge().sendInvite(invite),
    openDialog() {
      isDialogOpen.set(true);
      // The read looks at this flag before `refresh` returns.
      wantsFresh = true;
      try {
        void status.refresh();
      } finally {
        wantsFresh = false;
      }
    },
    closeDialog: () => isDialogOpen.set(false),
    setDevScenario(next: ReferralEdge | null) {
      scenario.set(next);
      isDevScenarioArmed.set(next !== null);
      clear();
      void status.load();
    },
    noteReconnect: () => void status.heal(),
    reset() {
      isDialogOpen.set(false);
      clear();
    },
    dispose: status.dispose,
  };
}
