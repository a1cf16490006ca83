import type {
  AgentIdentity,
  AgentStatusFrame,
  ListedAgent,
} from '../../contracts/coordinator/agentStatus.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import type { Texts } from '../../foundation/messages/texts.ts';
import { agentDisplayName } from '../../foundation/model/bots/agentDisplayName.ts';
import { createSingleFlight } from '../../foundation/resources/singleFlight.ts';
import { structuralEquals } from '../../foundation/resources/structuralEquals.ts';
import { summaryOf } from './agentSummary.ts';
import { closeRuleOf } from './closeRules.ts';
import { notificationTextOf } from './notificationText.ts';
import { type ShowDeps, showNotification } from './showNotification.ts';
import { createStandingNotifications, type StandingNotificationsDeps } from './standingNotifications.ts';
import { createTransitionDecider, type Focus, type NotificationDecision } from './transitionDecider.ts';

/**
 * Tells the user what their Bots do while they look elsewhere.
 *
 * A Bot's first state is its baseline and never notifies. The backend may tell of a Bot before any roster has
 * named it: then that first state is held, the server's roster is read, and what happened meanwhile is decided
 * once the name is there. A Bot that this read doesn't name is a stranger, and has no past when it joins later.
 */
export interface AgentNotificationCenter {
  /** Takes the status of a Bot on the server. */
  takeFrame(frame: AgentStatusFrame): void;
  takeBoxRoster(roster: { agents: readonly ListedAgent[]; isWhole: boolean }): void;
  noteServerRosterChanged(): void;
  /** Closes every notification and forgets every Bot. */
  reset(): void;
}

export interface NotificationCenterDeps extends ShowDeps, StandingNotificationsDeps {
  focus(): Focus;
  readServerRoster(options: { isOutdated: boolean }): Promise<readonly AgentIdentity[]>;
  texts: Texts;
}

type Phase = { kind: 'held'; seed: AgentStatusFrame } | { kind: 'stranger' } | { kind: 'decided' };

export function createAgentNotificationCenter(deps: NotificationCenterDeps): AgentNotificationCenter {
  const { texts } = deps;
  const agents = new Map<string, { latest: AgentStatusFrame; phase: Phase }>();
  const boxAgents = new Map<string, ListedAgent>();
  let serverRosterAgents: Map<string, AgentIdentity> | null = null;
  let wantsServerRosterReread = false;
  const standing = createStandingNotifications(deps);
  const decider = createTransitionDecider({
    focus: deps.focus,
    isEnabled: () => deps.getPreferences().isEnabled,
  });

  const identityOf = (id: string) => serverRosterAgents?.get(id) ?? boxAgents.get(id)?.identity;
  const displayNameOf = (agent: AgentIdentity) =>
    agent.isGroup
      ? agentDisplayName(
          agent,
          [...boxAgents.values().map(({ identity }) => identity), ...(serverRosterAgents?.values() ?? [])],
          texts,
        ).name
      : agent.name;

  const settleDecision = ({ transition, verdict }: NotificationDecision, latest: AgentStatusFrame) => {
    const { kind, agent } = transition;
    if (verdict !== 'deliver') return deps.reportDecision({ kind, outcome: verdict });
    const text = notificationTextOf(transition, displayNameOf(agent), texts);
    const notice = showNotification(transition, text, deps);
    if (notice) standing.add(notice, agent.id, closeRuleOf(transition, latest));
  };

  const decide = (agentId: string) => {
    const [entry, identity] = [agents.get(agentId), identityOf(agentId)];
    if (!entry || !identity) return;
    if (entry.phase.kind === 'held') decider.seedBaseline(summaryOf(identity, entry.phase.seed));
    entry.phase = { kind: 'decided' };
    const decision = decider.decide(summaryOf(identity, entry.latest));
    if (decision) settleDecision(decision, entry.latest);
  };

  /** Answers whether the frame said anything new. */
  const take = (frame: AgentStatusFrame): boolean => {
    const before = agents.get(frame.agentId);
    const latest = { ...before?.latest, ...frame };
    if ((!latest.live && !latest.client) || structuralEquals(latest, before?.latest)) return false;
    agents.set(frame.agentId, { latest, phase: before?.phase ?? { kind: 'held', seed: latest } });
    standing.noteFrame(latest);
    decide(frame.agentId);
    return true;
  };

  const keepOnlyListedAgents = () => {
    for (const [id, { phase }] of agents) {
      if (phase.kind !== 'decided' || identityOf(id)) continue;
      agents.delete(id);
      standing.closeAllOf(id);
    }
    decider.retainOnly(agents);
  };

  const rereadIfWanted = () => {
    if (wantsServerRosterReread) readServerRoster();
  };
  const serverRosterRead = createSingleFlight({
    read: () => deps.readServerRoster({ isOutdated: serverRosterAgents !== null }),
    install(roster) {
      serverRosterAgents = new Map(roster.map((agent) => [agent.id, agent]));
      for (const [id, entry] of agents) {
        if (entry.phase.kind === 'decided') continue;
        if (identityOf(id)) decide(id);
        else if (!wantsServerRosterReread) entry.phase = { kind: 'stranger' };
      }
      keepOnlyListedAgents();
      rereadIfWanted();
    },
    installFailure(error) {
      reportDesktopEdgeFailure('os-notifications', 'server-roster', error);
      rereadIfWanted();
    },
  });
  function readServerRoster() {
    wantsServerRosterReread = serverRosterRead.isInFlight;
    void serverRosterRead.run();
  }

  return {
    takeFrame(frame) {
      // The backend tells of the box's Bots too, and may lag behind the box.
      if (boxAgents.get(frame.agentId)?.status) return;
      if (take(frame) && agents.get(frame.agentId)?.phase.kind === 'held') readServerRoster();
    },
    takeBoxRoster({ agents: listed, isWhole }) {
      if (isWhole) boxAgents.clear();
      for (const agent of listed) boxAgents.set(agent.identity.id, agent);
      for (const { identity, status } of listed) {
        if (status) take(status);
        else decide(identity.id);
      }
      if (isWhole) keepOnlyListedAgents();
    },
    noteServerRosterChanged: readServerRoster,
    reset() {
      serverRosterRead.supersede();
      agents.clear();
      decider.retainOnly(agents);
      boxAgents.clear();
      serverRosterAgents = null;
      wantsServerRosterReread = false;
      standing.closeAll();
    },
  };
}
