import type { CloudArea, CloudParts } from '../parts.ts';
import { requireBotFor } from '../sharing/botAccess.ts';
import type { Script } from '../scripted-bot/turn.ts';
import { appMethods } from './appMethods.ts';
import { createSlackPages } from './slackPages.ts';

/** The apps by which Bots answer in Slack. */
export function slackAppArea(parts: CloudParts): CloudArea {
  const pages = createSlackPages(parts);
  /** `slack` offers the app; `slack workspace` gives the page on which it can be removed, disconnected or outdated. */
  const offer: Script = async (turn) => {
    if (turn.account.bots.require(turn.speaker.id).runsOn !== 'server')
      return turn.say('Only Bots on the server answer in Slack. Ask Juniper.');
    if (turn.rest.trim() === 'workspace') {
      const owned = requireBotFor(turn.account, turn.speaker.id, 'manage');
      return turn.say(`Open this, and see what becomes of my app: ${pages.workspaceUrl(owned)}`);
    }
    await turn.say('Your team could ask me right where it talks.');
    turn.transcript.append({
      kind: 'send-message',
      message: { type: 'slack-connect', reason: 'To answer in your channels' },
      ...(turn.speaker.id !== turn.prompt.agentId && { author: turn.speaker }),
    });
  };
  return {
    methods: [appMethods(parts, pages)],
    pages: pages.pages,
    scripts: { 'Slack apps': { slack: offer } },
  };
}
