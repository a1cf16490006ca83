import type { ReactNode } from 'react';
import { countAnswerOf, isSetupStep } from '../../../card-formats/teamSharedSetup.ts';
import { isAccessGrantsOnlyBot } from '../../../foundation/model/bots/botSharing.ts';
import { usePressGuard } from '../../../foundation/page/pressGuard.ts';
import { AnswerNote, keepFocusInRow, RequestCard, RequestText } from '../../chat/answers/RequestCard.tsx';
import { useClient } from '../../client/useClient.tsx';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { text } from './messages.ts';
import { SlotResult } from './SlotResult.tsx';
import { SLOT_ICONS } from './slotLooks.ts';
import type { SlotCard } from './useSlotCard.ts';

/** Statuses in which the Bot still works out what to propose. */
const PREPARING = ['sorting', 'proposing', 'pending'];

export function SlotFrame({ card, children }: { card: SlotCard; children: ReactNode }) {
  const say = useTranslate();
  const { kind, setup } = card;
  const steps = setup.slots.filter(isSetupStep);
  const step = { position: steps.findIndex((slot) => slot.kind === kind) + 1, total: steps.length };
  const { roster } = useClient();
  const isForListed = useStoreSelector(roster.snapshots, ({ agentsById }) => {
    const bot = agentsById.get(card.agentId);
    return bot !== undefined && isAccessGrantsOnlyBot(bot);
  });
  const subtitle = say(text[`${kind}Subtitle`], {
    audience: say(isForListed ? text.itsUsers : text.yourTeam),
  });
  return (
    <RequestCard
      icon={SLOT_ICONS[kind]}
      title={say(text[kind])}
      isWaiting={card.isCurrent}
      badge={
        card.isCurrent && (
          <KitText level="label" color="tertiary">
            {say(text.step, step)}
          </KitText>
        )
      }
    >
      <RequestText>{setup.chained ? say(text.chained, { subtitle }) : subtitle}</RequestText>
      {PREPARING.includes(card.slot.status) ? <PreparingSlot card={card} /> : children}
    </RequestCard>
  );
}

export function PreparingSlot({ card }: { card: SlotCard }) {
  const say = useTranslate();
  return (
    <>
      <RequestText>{say(text.preparing)}</RequestText>
      <SlotActions card={card} />
    </>
  );
}

export interface SlotActionsProps {
  card: SlotCard;
  /** Absent while there is nothing to tick yet. */
  apply?: { count: number; isDisabled?: boolean; about?: unknown; run(): Promise<void> };
  /** What an earlier, partial attempt has carried over. Skipping the rest must still report it. */
  carriedCount?: number;
  children?: ReactNode;
}

/** What came of the last attempt, and the card's buttons. */
export function SlotActions({ card, apply, carriedCount = 0, children }: SlotActionsProps) {
  const say = useTranslate();
  const { isCurrent, isLocked, isReadOnly } = card;
  // Once the Bot has made its proposal, the apply button appears where "Skip" was.
  const { ref, accepts } = usePressGuard({ about: apply?.about });
  const applyLabel = (count: number) => {
    if (!isCurrent) return say(text.save);
    return count > 0 ? say(text.apply, { count }) : say(text.continue);
  };
  const pressed =
    (act: () => unknown) =>
    ({ currentTarget }: { currentTarget: Element }) => {
      keepFocusInRow(currentTarget);
      void act();
    };
  return (
    <>
      <SlotResult card={card} />
      {card.problems.map((problem) => (
        <AnswerNote key={problem}>{problem}</AnswerNote>
      ))}
      <div className="tamb-request__actions">
        {apply && !isReadOnly && (
          <Button
            ref={ref}
            variant="primary"
            isPending={card.isBusy}
            disabled={apply.isDisabled}
            onClick={(press) => accepts(press) && pressed(apply.run)(press)}
          >
            {applyLabel(apply.count)}
          </Button>
        )}
        {children}
        {isCurrent ? (
          <Button
            // The next step's "Skip" appears in the same place.
            data-toggles="skip"
            variant="ghost"
            disabled={isLocked}
            onClick={pressed(() => card.finish(countAnswerOf(carriedCount)))}
          >
            {say(text.skip)}
          </Button>
        ) : (
          <Button variant="ghost" disabled={card.isBusy} onClick={pressed(() => card.setExpanded(false))}>
            {say(text.close)}
          </Button>
        )}
      </div>
    </>
  );
}
