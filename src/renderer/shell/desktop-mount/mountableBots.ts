import type { MarkMotion, MountableBot } from '../../../contracts/host/desktopMount.ts';
import { avatarInks } from '../../../foundation/model/bots/avatarColors.ts';
import { avatarColorOf, avatarShapeOf } from '../../../foundation/model/bots/botLooks.ts';
import { liveStateOf } from '../../avatars/agentLiveState.ts';
import { type AgentRow, isServerHosted } from '../../client/roster/agentRow.ts';
import { renderStillMascotSvg } from '../../platform/mascot/stillMascot.ts';

/** As large as the panel shows it. */
const MARK_SIZE = 44;

const drawings = new Map<string, string>();

/** Many Bots look alike, and each drawing takes some milliseconds. */
function drawingOf(agent: AgentRow): string {
  const [body, color] = [avatarShapeOf(agent), avatarColorOf(agent)];
  const key = `${body} ${color}`;
  let drawing = drawings.get(key);
  if (drawing === undefined) {
    const svg = renderStillMascotSvg({ body, ink: avatarInks[color], size: MARK_SIZE });
    drawing = `data:image/svg+xml,${encodeURIComponent(svg)}`;
    drawings.set(key, drawing);
  }
  return drawing;
}

const canBeMounted = ({ isGroup, isHiddenFromSidebar }: AgentRow) => !isGroup && !isHiddenFromSidebar;

/** Everything that the Bots' looks depend on. The roster changes with every step of a Bot's work. */
export const looksKeyOf = (agents: readonly AgentRow[]): string =>
  JSON.stringify(
    agents
      .filter(canBeMounted)
      .map((agent) => [
        agent.id,
        agent.name,
        agent.avatarShape,
        agent.avatarColor,
        agent.avatarPhoto,
        isServerHosted(agent),
      ]),
  );

/** Null at rest, and for a photo, which doesn't move. */
export function motionOf(agent: AgentRow | undefined): MarkMotion | null {
  const state = agent ? liveStateOf(agent) : 'idle';
  if (!agent || agent.avatarPhoto || state === 'idle') return null;
  return { shape: avatarShapeOf(agent), color: avatarColorOf(agent), state };
}

export const mountableBotsOf = (agents: readonly AgentRow[]): MountableBot[] =>
  agents.filter(canBeMounted).map((agent) => ({
    agentId: agent.id,
    name: agent.name,
    isServerHosted: isServerHosted(agent),
    markSvgDataUrl: drawingOf(agent),
    ...(agent.avatarPhoto && { photo: agent.avatarPhoto }),
    userBubble: { fill: avatarInks[avatarColorOf(agent)].dark, text: '#ffffff' },
  }));
