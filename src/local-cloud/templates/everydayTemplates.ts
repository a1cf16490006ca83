import { templateShareUrl } from '../../foundation/deeplink/templateLinks.ts';
import type { BotRecipe } from '../../foundation/model/bots/botRecipe.ts';
import { DAY_MS, MINUTE_MS } from '../../foundation/timing/durations.ts';
import type { CloudAccount } from '../world/accounts.ts';
import type { Line, StartingBot } from '../world/setup/startingBot.ts';
import { botIds, startingBotIdFor } from '../world/setup/startingIds.ts';
import { cronRoutine, NO_CONTENT, TRIP_PLANNER_ID } from './samples.ts';
import { newShareId, shareCardOf, templatesOf } from './templates.ts';

const grownUp: Omit<BotRecipe, 'profile'> = {
  memory: [
    { content: 'Basil wants water every day in summer.' },
    { content: 'Never sow tomatoes before March.' },
  ],
  skills: [
    {
      name: 'Sowing calendar',
      description: 'Says what can still be sown this month.',
      content: 'Look at the date and the forecast, then name at most three plants.',
    },
  ],
  routines: [
    cronRoutine('Watering round', 'Say which pots need water today.', '0 7 * * *', 'Every day at 7:00'),
  ],
  plugins: [{ pluginId: '4101', name: 'Almanac', description: 'Calendars and tide tables' }],
};

/** Pip has a template in two versions, and had another before. Their cards begin its conversation. */
export function withEverydayTemplates(account: CloudAccount, bot: StartingBot, nowMs: number): StartingBot {
  if (bot.id !== startingBotIdFor(account.identity, botIds.pip)) return bot;
  const { name, description, avatarShape, avatarColor } = bot;
  const first = { ...NO_CONTENT, profile: { name, description, avatarShape, avatarColor } };
  const templates = templatesOf(account);
  const publish = (recipe: BotRecipe, daysAgo: number) => {
    const atMs = Math.floor(nowMs - daysAgo * DAY_MS);
    const made = templates.addVersion(
      { sourceAgentId: bot.id, description, visibility: 'public', recipe },
      atMs,
    );
    return shareCardOf(templates.activate(made.shareId, made.versions.length, atMs));
  };
  const said = (text: string, daysAgo: number, request?: Record<string, unknown>): Line => ({
    from: 'bot',
    text,
    minutesAgo: (daysAgo * DAY_MS) / MINUTE_MS,
    ...(request && { request: () => request }),
  });
  const talk = [
    said(
      'Here’s a template of me.',
      12,
      shareCardOf({ shareId: newShareId(), description, versions: [first] }),
    ),
    said('You deleted that one, so here’s a new one.', 10, publish(first, 10)),
    said('And now with all that I have learned.', 8, publish({ ...first, ...grownUp }, 8)),
    said(`Ines shares hers too: ${templateShareUrl(TRIP_PLANNER_ID)}`, 8),
  ];
  return { ...bot, talk: [...talk, ...bot.talk] };
}
