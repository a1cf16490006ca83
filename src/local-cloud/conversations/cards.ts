import type { Entry } from '../world/transcript.ts';
import type { Conversation } from './conversations.ts';

export interface Card {
  agentId: string;
  sessionId: string;
  entryId: string;
}

export interface CardAnswer {
  isOpen(entry: Entry): boolean;
  /** The fields of the settled entry. */
  settled(entry: Entry): Record<string, unknown>;
  /** What the waiting script is told. */
  answer: string;
}

/** Settles a card and lets its turn go on. Nothing happens to one that waits for no answer any more. */
export function settleCard(card: Card, how: CardAnswer, { account, turns }: Conversation): Entry | undefined {
  const transcript = account.transcript(card.agentId, card.sessionId);
  const entry = transcript.find(card.entryId);
  if (!entry || !how.isOpen(entry)) return undefined;
  const settled = transcript.update(entry.id, how.settled(entry));
  turns.answer(entry.id, how.answer);
  return settled;
}

interface Widget {
  options: { value: string; label: string }[];
}

const messageOf = (entry: Entry) => (entry.message ?? {}) as Record<string, unknown>;
const isOpenWidget = (entry: Entry) =>
  messageOf(entry).type === 'widget' &&
  entry.respondedValue === undefined &&
  !entry.widgetDismissed &&
  !entry.widgetSkipped;

export function respondToWidget(card: Card, value: string, conversation: Conversation): void {
  const settled = settleCard(
    card,
    {
      isOpen: isOpenWidget,
      settled: () => ({ respondedValue: value, respondedValueEchoed: true }),
      answer: value,
    },
    conversation,
  );
  if (!settled) return;
  const { options } = messageOf(settled).widget as Widget;
  const content = options.find((option) => option.value === value)?.label ?? value;
  conversation.account
    .transcript(card.agentId, card.sessionId)
    .append({ kind: 'message', role: 'user', content });
}

export function dismissWidget(card: Card, conversation: Conversation): void {
  settleCard(
    card,
    { isOpen: isOpenWidget, settled: () => ({ widgetDismissed: true }), answer: '' },
    conversation,
  );
}

export type ApprovalResolution = 'approved' | 'always' | 'denied';

/** False when the approval waits no more. */
export function resolveApproval(
  of: { agentId: string; sessionId: string; requestId: string },
  resolution: ApprovalResolution,
  conversation: Conversation,
): boolean {
  const approvalOf = (entry: Entry) =>
    (messageOf(entry).approval ?? {}) as { requestId?: string; status?: string };
  const { rows } = conversation.account.transcript(of.agentId, of.sessionId).record;
  const row = rows.find(({ entry }) => approvalOf(entry).requestId === of.requestId);
  const settled =
    row &&
    settleCard(
      { ...of, entryId: row.entry.id },
      {
        isOpen: (entry) => approvalOf(entry).status === 'pending',
        settled: (entry) => ({
          message: { ...messageOf(entry), approval: { ...approvalOf(entry), status: resolution } },
        }),
        answer: resolution,
      },
      conversation,
    );
  return settled !== undefined;
}
