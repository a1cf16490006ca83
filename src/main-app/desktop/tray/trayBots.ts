import type {
  AgentIdentity,
  AgentStatusFrame,
  ListedAgent,
} from '../../../contracts/coordinator/agentStatus.ts';
import type { CoordinatorReport } from '../../../contracts/coordinator/control.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { avatarColorOf, avatarShapeOf } from '../../../foundation/model/bots/botLooks.ts';
import { createSingleFlight } from '../../../foundation/resources/singleFlight.ts';

export interface BotAvatar {
  /** Equal for equal looks. */
  key: string;
  shape: ReturnType<typeof avatarShapeOf>;
  color: ReturnType<typeof avatarColorOf>;
  /** The key of a photo that the host fetches. */
  photo: string | null;
}

export interface TrayBot {
  id: string;
  name: string;
  avatar: BotAvatar;
  isRunning: boolean;
  isWaiting: boolean;
}

export interface TrayBotsDeps {
  readServerAgents(options: { isOutdated: boolean }): Promise<readonly AgentIdentity[]>;
  onChanged(): void;
}

export interface TrayBots {
  takeReport(report: CoordinatorReport): void;
  /** The Bot that was active last comes first. Group chats have no face, and are left out. */
  list(): TrayBot[];
}

/** The signed-in user's Bots, as the coordinator and the backend tell of them. */
export function createTrayBots({ readServerAgents, onChanged }: TrayBotsDeps): TrayBots {
  const boxAgents = new Map<string, ListedAgent>();
  const frames = new Map<string, AgentStatusFrame>();
  let serverAgents: readonly AgentIdentity[] | null = null;
  const reading = createSingleFlight({
    read: () => readServerAgents({ isOutdated: serverAgents !== null }),
    install(agents) {
      serverAgents = agents;
      onChanged();
    },
    installFailure: (error) => reportDesktopEdgeFailure('menubar-tray', 'roster', error),
  });
  void reading.run();

  const take = (frame: AgentStatusFrame) => {
    frames.set(frame.agentId, { ...frames.get(frame.agentId), ...frame });
  };
  const botOf = (identity: AgentIdentity): TrayBot => {
    const { live } = frames.get(identity.id) ?? {};
    const [shape, color, photo] = [
      avatarShapeOf(identity),
      avatarColorOf(identity),
      identity.avatarPhoto ?? null,
    ];
    return {
      id: identity.id,
      name: identity.name,
      avatar: { key: photo ?? `${shape}-${color}`, shape, color, photo },
      isRunning: live?.isRunning === true,
      isWaiting: Boolean(live?.awaitingUserResponse),
    };
  };
  const activeAt = ({ id }: AgentIdentity) => frames.get(id)?.client?.lastActivityAt ?? 0;

  return {
    takeReport(report) {
      switch (report.kind) {
        case 'agent-status':
          // The backend tells of the box's Bots too, and may lag behind the box.
          if (boxAgents.get(report.frame.agentId)?.status) return;
          take(report.frame);
          return onChanged();
        case 'agents-listed':
          if (report.isWhole) boxAgents.clear();
          for (const agent of report.agents) {
            boxAgents.set(agent.identity.id, agent);
            if (agent.status) take(agent.status);
          }
          return onChanged();
        case 'server-roster-changed':
          return void reading.runLatest();
        default:
      }
    },
    list() {
      const all = new Map<string, AgentIdentity>();
      for (const { identity } of boxAgents.values()) all.set(identity.id, identity);
      for (const identity of serverAgents ?? []) all.set(identity.id, identity);
      return [...all.values()]
        .filter(({ id, isGroup }) => !isGroup && !frames.get(id)?.client?.isHiddenFromSidebar)
        .toSorted((one, other) => activeAt(other) - activeAt(one))
        .map(botOf);
    },
  };
}
