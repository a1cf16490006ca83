import { withEverydayTemplates } from '../../templates/everydayTemplates.ts';
import { saveEverydayItems } from '../../vault/vaultItems.ts';
import type { Accounts, CloudAccount } from '../accounts.ts';
import { changeSettings } from '../settings.ts';
import { type CloudTeam, teamsOf } from '../teams.ts';
import { everydayBots, everydayPins } from './everydayBots.ts';
import { everydayTeam, ownTeamBot, rhys, teammatesBot } from './everydayTeam.ts';
import { manyBots } from './manyBots.ts';
import { addStartingBot, type SetupMoment, type StartingBot } from './startingBot.ts';
import { botIds, startingBotIdFor } from './startingIds.ts';

export interface AccountSetup {
  /** A household with a past, or this many Bots with faces, messages and states; otherwise two new ones. */
  bots?: 'everyday' | number;
  /** How many earlier rows Box Bot and Server Bot each have. */
  history?: number;
  teams?: readonly CloudTeam[];
}

export function setUpAccount(
  account: CloudAccount,
  { bots, history = 0, teams = bots === 'everyday' ? [everydayTeam] : [] }: AccountSetup,
  moment: SetupMoment & { accounts: Pick<Accounts, 'ofEmail'> },
): void {
  const { userId, email } = account.identity;
  if (email === rhys.email || everydayTeam.people?.some((person) => person.userId === userId))
    return setUpTeammate(account, moment);
  for (const starting of startingBots(bots)) {
    const hasHistory = newBots.some(({ id }) => id === starting.id);
    const bot = ownedBy(account, starting);
    addStartingBot(
      account,
      hasHistory ? { ...bot, history } : withEverydayTemplates(account, bot, moment.nowMs),
      moment,
    );
  }
  if (bots === 'everyday') {
    changeSettings(account, {
      pinnedAgents: { agentIds: everydayPins.map((id) => startingBotIdFor(account.identity, id)) },
    });
    saveEverydayItems(account, moment.nowMs);
  }
  // A user without Bots is new, and is shown around.
  if (bots === 0) changeSettings(account, { hasSeenOnboarding: false });
  teamsOf(account).all = teams;
  if (!teams.includes(everydayTeam)) return;
  addStartingBot(account, ownedBy(account, ownTeamBot), moment);
  moment.accounts.ofEmail(rhys.email);
}

function setUpTeammate(account: CloudAccount, moment: SetupMoment): void {
  teamsOf(account).all = [everydayTeam];
  for (const bot of newBots) addStartingBot(account, ownedBy(account, bot), moment);
  if (account.identity.email === rhys.email) addStartingBot(account, teammatesBot, moment);
}

function ownedBy(account: CloudAccount, bot: StartingBot): StartingBot {
  const own = (id: string) => startingBotIdFor(account.identity, id);
  return {
    ...bot,
    id: own(bot.id),
    ...(bot.memberIds && { memberIds: bot.memberIds.map(own) }),
    talk: bot.talk.map((line) => (line.member ? { ...line, member: own(line.member) } : line)),
  };
}

function startingBots(bots: AccountSetup['bots']): StartingBot[] {
  if (bots === 'everyday') return everydayBots;
  return bots === undefined ? newBots : [...newBots, ...manyBots(bots - newBots.length)].slice(0, bots);
}

const newBots: StartingBot[] = [
  {
    id: botIds.box,
    name: 'Box Bot',
    description: 'Lives in your box',
    avatarShape: 'blob',
    avatarColor: 'orange',
    runsOn: 'box',
    talk: [],
  },
  {
    id: botIds.server,
    name: 'Server Bot',
    description: 'Lives on the server',
    avatarShape: 'cloud',
    avatarColor: 'blue',
    runsOn: 'server',
    talk: [],
  },
];
