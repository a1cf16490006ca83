import type { Conversation } from '../conversations/conversations.ts';
import type { Script } from '../scripted-bot/turn.ts';
import type { Entry } from '../world/transcript.ts';
import { type Card, type CardOutcome, messageOf, settleCard } from './settleCard.ts';

/** Requests by the word after `permission`. */
const permissions: Record<string, object> = {
  messages: { toolId: 'messages' },
  elsewhere: { toolId: 'messages', machineLabel: 'Studio Mac' },
  granted: { toolId: 'messages', status: 'granted' },
  calendar: { toolId: 'ios_read_calendar' },
  phone: { toolId: 'ios_read_health' },
};

export const permission: Script = async (turn) => {
  if (turn.rest === 'reason') {
    const reason = 'To find the receipts I would have to look through your Downloads folder.';
    turn.transcript.append({ kind: 'send-message', message: { type: 'permission-request', reason } });
    return;
  }
  const asked = { status: 'pending', ...(permissions[turn.rest] ?? permissions.messages) };
  const message = { type: 'mobile-tool-permission', permission: asked };
  if (asked.status !== 'pending') {
    turn.transcript.append({ kind: 'send-message', message });
    return;
  }
  const answer = await turn.ask({ message, reason: 'Needs a permission' });
  if (answer !== undefined)
    await turn.say(answer === 'granted' ? 'Now I can read them.' : 'Another time, then.');
};

const permissionOf = (entry: Entry) => (messageOf(entry).permission ?? {}) as { status?: string };

export function retryMessagesPermission(
  card: Card,
  tryAgain: boolean,
  conversation: Conversation,
): CardOutcome {
  const status = tryAgain ? 'granted' : 'skipped';
  return settleCard(
    card,
    {
      isOpen: (entry) => permissionOf(entry).status === 'pending',
      settled: (entry) => ({
        message: { ...messageOf(entry), permission: { ...permissionOf(entry), status } },
      }),
      answer: status,
    },
    conversation,
  );
}

const siteOf = (profileDisplayName: string, origin: string) => ({
  profileId: profileDisplayName.toLowerCase(),
  profileDisplayName,
  origin,
});

/** No app answers this; the next prompt lets it expire. */
export const cookies: Script = async (turn) => {
  const items = [
    siteOf('Home', 'https://trains.example'),
    siteOf('Work', 'https://tickets.example'),
    siteOf('Home', 'https://cabins.example'),
  ];
  const message = (status: string) => ({ type: 'cookie-origin-approval', approval: { status, items } });
  await turn.ask({
    message: message('pending'),
    reason: 'Asks for your sign-ins',
    skipped: { message: message('expired') },
  });
};
