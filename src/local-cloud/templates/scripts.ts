import { randomUUID } from 'node:crypto';
import { templateShareUrl } from '../../foundation/deeplink/templateLinks.ts';
import { recipeLists } from '../../foundation/model/bots/botRecipe.ts';
import { commandOfDraft, parseBotTemplateRecord } from '../../foundation/model/bots/botTemplate.ts';
import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import { anyValue } from '../../foundation/validate/namedValidators.ts';
import { rpcArray, rpcObject } from '../../foundation/validate/rpcValidator.ts';
import type { Script } from '../scripted-bot/turn.ts';
import { adoptContent, recipeOfSpeaker } from './botContent.ts';
import { HOSTILE_ID, TRIP_PLANNER_ID } from './samples.ts';
import { shareCardOf, templatesOf } from './templates.ts';

/** Asks for approval of a draft, and keeps what the user made of it as the next version. */
export const proposeTemplate: Script = async (turn) => {
  const bot = turn.account.bots.require(turn.speaker.id);
  if (bot.owner) return turn.say('Only my owner can make a template of me.');
  const templates = templatesOf(turn.account);
  const { visibility } = templates.ofBot(bot.id) ?? { visibility: 'public' };
  const type = 'auto-review-approval';
  const approval = {
    requestId: randomUUID(),
    summary: 'Make a template of this Bot.',
    command: commandOfDraft({ ...bot, body: bot.description || `You are ${bot.name}.`, visibility }),
  };
  const answer = await turn.ask({
    message: { type, approval: { ...approval, status: 'pending' } },
    reason: approval.summary,
    skipped: { message: { type, approval: { ...approval, status: 'expired' } } },
  });
  if (answer === undefined) return;
  const draft = parseBotTemplateRecord(answer === 'approved' ? approval.command : answer);
  if (!draft) return turn.say('All right, I made no template.');

  const { name, avatarShape, avatarColor, body } = draft;
  const version = {
    sourceAgentId: bot.id,
    description: body.trim().replace(/\n.*/s, ''),
    visibility: draft.visibility ?? visibility,
    recipe: recipeOfSpeaker(turn, { name, avatarShape, avatarColor, description: body }),
  };
  const template = templates.addVersion(version, Math.floor(turn.now()));
  await turn.say('Here it is. Nobody gets this version until you publish it.');
  turn.transcript.append({ kind: 'send-message', message: shareCardOf(template) });
};

export const template: Script = (turn) => {
  if (turn.rest === '') return proposeTemplate(turn);
  return turn.say(
    `Try this one: ${templateShareUrl(turn.rest === 'hostile' ? HOSTILE_ID : TRIP_PLANNER_ID)}`,
  );
};

export const PASTED_LINK = /https:\S+\/bot-template\?id=[\w-]{21}/;

/**
 * The website isn't there to lead a link back into the app, so a Bot offers the link for the user to press. It's in
 * brackets, since an id may end in "_", which markdown takes off a bare address.
 */
export const offerLink: Script = (turn) =>
  turn.say(`Open it here: <${PASTED_LINK.exec(turn.prompt.text)?.[0]}>`);

export const SETUP_CONTEXT = /<bot_template_setup_context>(.*?)<\/bot_template_setup_context>/s;

const setupContext = rpcObject({
  routines: recipeLists.routines,
  skills: recipeLists.skills,
  memories: recipeLists.memory,
  plugins: rpcArray(anyValue),
});

/** Reads the block up to its first closing tag, as a model would. */
export const setUpFromTemplate: Script = async (turn) => {
  if (turn.account.bots.require(turn.speaker.id).owner) return turn.say('Only my owner can set me up.');
  const context = setupContext.check(
    parseJsonOrUndefined(SETUP_CONTEXT.exec(turn.prompt.text)?.[1] ?? ''),
    [],
  );
  if (!context.ok) return turn.say('I couldn’t read my template.');
  await turn.say(`Hello, I’m ${turn.speaker.name}. Give me a moment to set myself up.`);
  adoptContent(turn, { ...context.value, memory: context.value.memories });
  const counts = Object.entries(context.value).map(([list, { length }]) => `${list}: ${length}`);
  await turn.say(`I’m set up and ready (${counts.join(', ')}). Routines stay paused until you turn them on.`);
};
