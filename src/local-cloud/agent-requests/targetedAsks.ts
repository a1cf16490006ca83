import type { Turn } from '../scripted-bot/turn.ts';
import { type CloudAccount, nameOf } from '../world/accounts.ts';
import type { Entry } from '../world/transcript.ts';

interface Targeted {
  forUser: { authId: string; name: string };
  answerAt: { agentId: string; sessionId: string };
  roomLineId: string;
}

/**
 * In a group chat, a request is for the person who wrote. They answer it in their own conversation with the Bot that
 * asks.
 */
export function targetedFieldOf({ prompt, speaker, account: { bots, identity } }: Turn): {
  targeted?: Targeted;
} {
  if (speaker.id === prompt.agentId) return {};
  const answerAt = { agentId: speaker.id, sessionId: bots.find(speaker.id)?.owner?.sessionId ?? '' };
  const forUser = { authId: identity.authId, name: nameOf(identity) };
  return { targeted: { forUser, answerAt, roomLineId: prompt.entry.id } };
}

/** The request that this user may answer in this conversation, and where it stands. */
export function findAnswerableRequest(
  account: CloudAccount,
  answeredAt: { agentId: string; sessionId: string },
  isAsked: (entry: Entry) => boolean,
) {
  const { agentId, sessionId } = answeredAt;
  const groups = account.bots.all().filter(({ memberIds }) => memberIds?.includes(agentId));
  const places = [{ agentId, sessionId }, ...groups.map(({ id }) => ({ agentId: id, sessionId: '' }))];
  return places
    .flatMap((place) =>
      account
        .transcript(place.agentId, place.sessionId)
        .record.rows.map(({ entry }) => ({ ...place, entryId: entry.id, entry })),
    )
    .find(({ entry, ...shownIn }) => {
      const { forUser = account.identity, answerAt = shownIn } = (entry.targeted ?? {}) as Partial<Targeted>;
      return isAsked(entry) && answerAt.agentId === agentId && forUser.authId === account.identity.authId;
    });
}
