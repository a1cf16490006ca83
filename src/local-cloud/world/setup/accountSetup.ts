import { withEverydayTemplates } from '../../templates/everydayTemplates.ts';
import type { Accounts, CloudAccount } from '../accounts.ts';
import { changeSettings } from '../settings.ts';
import { type CloudTeam, teamsOf } from '../teams.ts';
import { everydayBots, everydayPins } from './everydayBots.ts';
import { everydayTeam, ownTeamBot, rhys, teammatesBot } from './everydayTeam.ts';
import { manyBots } from './manyBots.ts';
import { addStartingBot, type SetupMoment, type StartingBot } from './startingBot.ts';

export interface AccountSetup {
  /** A household with a past, or so many Bots with faces, messages and states; otherwise two that nobody knows yet. */
  bots?: 'everyday' | number;
  /** So many rows lie in the past of `bot-box`, and of `bot-server`. */
  history?: number;
  teams?: readonly CloudTeam[];
}

/** For a new account. */
export function setUpAccount(
  account: CloudAccount,
  { bots, history = 0, teams = bots === 'everyday' ? [everydayTeam] : [] }: AccountSetup,
  moment: SetupMoment & { accounts: Pick<Accounts, 'ofEmail'> },
): void {
  const { userId, email } = account.identity;
  if (email === rhys.email || everydayTeam.people?.some((person) => person.userId === userId))
    return setUpTeammate(account, moment);
  for (const bot of startingBots(bots)) {
    const hasHistory = newBots.some(({ id }) => id === bot.id);
    addStartingBot(
      account,
      hasHistory ? { ...bot, history } : withEverydayTemplates(account, bot, moment.nowMs),
      moment,
    );
  }
  if (bots === 'everyday') changeSettings(account, { pinnedAgents: { agentIds: [...everydayPins] } });
  // Whoever has no Bots is new, and is shown around.
  if (bots === 0) changeSettings(account, { hasSeenOnboarding: false });
  teamsOf(account).all = teams;
  if (!teams.includes(everydayTeam)) return;
  addStartingBot(account, ownTeamBot, moment);
  moment.accounts.ofEmail(rhys.email);
}

/** A link names a Bot by its id alone, so no Bot of a teammate has the id of one that could be shared with them. */
function setUpTeammate(account: CloudAccount, moment: SetupMoment): void {
  const { userId, email } = account.identity;
  teamsOf(account).all = [everydayTeam];
  for (const bot of newBots) addStartingBot(account, { ...bot, id: `${bot.id}-${userId}` }, moment);
  if (email === rhys.email) addStartingBot(account, teammatesBot, moment);
}

function startingBots(bots: AccountSetup['bots']): StartingBot[] {
  if (bots === 'everyday') return everydayBots;
  return bots === undefined ? newBots : [...newBots, ...manyBots(bots - newBots.length)].slice(0, bots);
}

const newBots: StartingBot[] = [
  {
    id: 'bot-box',
    name: 'Box Bot',
    description: 'Lives in your box',
    avatarShape: 'blob',
    avatarColor: 'orange',
    runsOn: 'box',
    talk: [],
  },
  {
    id: 'bot-server',
    name: 'Server Bot',
    description: 'Lives on the server',
    avatarShape: 'cloud',
    avatarColor: 'blue',
    runsOn: 'server',
    talk: [],
  },
];
