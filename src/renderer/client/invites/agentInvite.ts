import type { InvitedBot, InvitePreview, InviteSender } from '../../../contracts/host/botAccess.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { ModuleDeps } from '../clientModule.ts';
import type { RosterStore } from '../roster/rosterStore.ts';
import { hashTelemetryId } from '../telemetry/telemetryId.ts';

export interface InviteLink {
  agentId: string;
  code: string;
}

export type InviteStage =
  | { kind: 'loading' }
  | { kind: 'open'; bot: InvitedBot; sender: InviteSender | null; acceptance: 'none' | 'pending' | 'failed' }
  /** `wrong-account`: the code is known, but holds nothing for whoever is signed in. */
  | { kind: 'ended' | 'wrong-account'; sender: InviteSender | null }
  | { kind: 'invalid' }
  /** Nobody could say; the preview can be tried again. */
  | { kind: 'unavailable' };

export interface ShownInvite {
  link: InviteLink;
  stage: InviteStage;
}

/** How a Bot that was granted gets in front of the user. */
export interface InviteArrival {
  roster: Pick<RosterStore, 'findAgent'>;
  isListed(agentId: string): boolean;
  addToSidebar(agentId: string): Promise<unknown> | void;
  focusAgent(agentId: string): void;
}

function stageOf(preview: Exclude<InvitePreview, { kind: 'accepted' }>): InviteStage {
  if (preview.kind === 'open') return { ...preview, acceptance: 'none' };
  if (preview.kind === 'retry') return { kind: 'unavailable' };
  const { kind, sender } = preview;
  if (kind === 'ended') return { kind, sender };
  return sender ? { kind: 'wrong-account', sender } : { kind: 'invalid' };
}

/** The invitation to a Bot that the user has opened. A newer link takes its place, and late answers are dropped. */
export function createAgentInviteStore({ desktop, reports }: Pick<ModuleDeps, 'desktop' | 'reports'>) {
  const shown = createCell<ShownInvite | null>(null, { name: 'agent-invite' });
  const isShown = (link: InviteLink) => shown.get()?.link === link;
  const show = (link: InviteLink, stage: InviteStage) => {
    if (isShown(link)) shown.set({ link, stage });
  };
  /** Whoever made the link chose the id in it. Until the backend knows the Bot, reports only tell links apart. */
  const nameOf = ({ agentId }: InviteLink) => hashTelemetryId(agentId);
  const orRetry = (error: unknown) => {
    captureError(error, { area: 'agent-invite', level: 'warning' });
    return { kind: 'retry' } as const;
  };

  const arrive = async (link: InviteLink, agentId: string, arrival: InviteArrival) => {
    if (!arrival.isListed(agentId)) await arrival.roster.findAgent(agentId);
    if (!isShown(link)) return false;
    if (!arrival.isListed(agentId)) {
      reports.reportBotShare({ action: 'invite_bot_not_found', agentId });
      return false;
    }
    await arrival.addToSidebar(agentId);
    if (!isShown(link)) return false;
    arrival.focusAgent(agentId);
    return true;
  };

  /** Accepting twice does no harm: it says whether the user still has the Bot. */
  const redeem = async (
    link: InviteLink,
    { sender, retryable }: { sender: InviteSender | null; retryable: InviteStage },
    arrival: InviteArrival,
  ) => {
    reports.reportBotShare({ action: 'invite_accept_started', agentId: nameOf(link) });
    const outcome = await desktop.acceptOrvoBotAgentInvite(link).catch(orRetry);
    if (!isShown(link)) return;
    if (outcome.kind === 'granted') {
      const { agentId, already } = outcome;
      reports.reportBotShare({ action: 'invite_accept_succeeded', agentId, already });
      // A Bot that hasn't arrived is fetched by another try.
      const hasArrived = await arrive(link, agentId, arrival).catch(orRetry);
      return hasArrived === true ? shown.set(null) : show(link, retryable);
    }
    const { failure, next } = (
      {
        ended: { failure: 'expired', next: { kind: 'ended', sender } },
        invalid: { failure: 'refused', next: { kind: 'invalid' } },
        retry: { failure: 'unavailable', next: retryable },
      } as const
    )[outcome.kind];
    reports.reportBotShare({ action: 'invite_accept_failed', agentId: nameOf(link), failure });
    show(link, next);
  };

  const accept = async (arrival: InviteArrival) => {
    const { link, stage } = shown.get() ?? {};
    if (!link || stage?.kind !== 'open' || stage.acceptance === 'pending') return;
    show(link, { ...stage, acceptance: 'pending' });
    const retryable: InviteStage = { ...stage, acceptance: 'failed' };
    await redeem(link, { sender: stage.sender, retryable }, arrival);
  };

  /** An invitation that the user has accepted before leads to its Bot at once. */
  const loadPreview = async (arrival: InviteArrival) => {
    const link = shown.get()?.link;
    if (!link) return;
    show(link, { kind: 'loading' });
    const preview = await desktop.previewOrvoBotAgentInvite(link).catch(orRetry);
    if (preview.kind === 'accepted') {
      const { sender } = preview;
      if (isShown(link)) await redeem(link, { sender, retryable: { kind: 'unavailable' } }, arrival);
      return;
    }
    const stage = stageOf(preview);
    const agentId = nameOf(link);
    const shownAs = stage.kind === 'open' ? 'ready' : 'unavailable';
    reports.reportBotShare({ action: 'invite_dialog_shown', agentId, preview: shownAs });
    if (stage.kind === 'wrong-account') reports.reportBotShare({ action: 'invite_not_eligible', agentId });
    show(link, stage);
  };

  return {
    shown,
    open({ agentId, code }: InviteLink) {
      shown.set({ link: { agentId, code }, stage: { kind: 'loading' } });
      reports.reportBotShare({ action: 'invite_link_opened', agentId: nameOf({ agentId, code }) });
    },
    loadPreview,
    accept,
    dismiss() {
      const { link, stage } = shown.get() ?? {};
      if (link && stage?.kind === 'open' && stage.acceptance !== 'pending')
        reports.reportBotShare({ action: 'invite_not_now', agentId: nameOf(link) });
      shown.set(null);
    },
    reset: () => shown.set(null),
  };
}
