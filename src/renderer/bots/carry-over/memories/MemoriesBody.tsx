import { useState } from 'react';
import { countAnswerOf } from '../../../../card-formats/teamSharedSetup.ts';
import type { MemoryFact } from '../../../../contracts/host/botMemories.ts';
import { RequestText } from '../../../chat/answers/RequestCard.tsx';
import { useClient } from '../../../client/useClient.tsx';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { KitDialogAction } from '../../../platform/app-kit/dialog/actions.tsx';
import { captureError } from '../../../platform/errorReports.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { text } from '../messages.ts';
import { SlotDialog } from '../SlotDialog.tsx';
import { SlotActions } from '../SlotFrame.tsx';
import { SlotRead } from '../SlotRead.tsx';
import { TickList, TickRow } from '../TickRow.tsx';
import type { SlotCard } from '../useSlotCard.ts';
import { type MemoryGroupRow, memoryGroupDetailOf, memoryGroupRowsOf } from './memoryRows.ts';
import { promotedCountOf, saveMemories } from './saveMemories.ts';

export function MemoriesBody({ card }: { card: SlotCard }) {
  const { userBotMemoriesFor, refresh } = useClient().orvoBotMemories;
  return (
    <SlotRead card={card} snapshots={userBotMemoriesFor(card.agentId)} refresh={() => refresh(card.agentId)}>
      {(facts = []) => <MemoryGroups card={card} facts={facts} />}
    </SlotRead>
  );
}

function MemoryGroups({ card, facts }: { card: SlotCard; facts: readonly MemoryFact[] }) {
  const texts = useTexts();
  const { say } = texts;
  const { orvoBotMemories } = useClient();
  const [openName, setOpenName] = useState<string | null>(null);
  const unsaved = facts.filter(({ factId }) => !card.draft.savedKeys?.includes(factId));
  const groups = memoryGroupRowsOf(card.slot, unsaved, (factId) => card.isTicked(factId, card.isCurrent));
  const tickedIds = groups.flatMap((group) =>
    group.facts.filter(({ isTeam }) => isTeam).map(({ factId }) => factId),
  );
  const nameOf = ({ name }: MemoryGroupRow) => name || say(text.otherTopic);
  const opened = groups.find(({ name }) => name === openName);

  async function save() {
    if (tickedIds.length === 0 && card.retry()) return;
    await card.run('team-carry-over', async () => {
      try {
        const progress = await saveMemories(tickedIds, card.draft, {
          promote: (factIds) => orvoBotMemories.promoteToTeam(card.agentId, factIds),
          note: card.change,
        });
        await card.finish(countAnswerOf(promotedCountOf(progress)));
      } catch (error) {
        captureError(error, { area: 'team-carry-over' });
        card.change({ problems: [say(text.memoriesNotSaved)] });
      }
    });
  }

  return (
    <>
      {groups.length === 0 && <RequestText>{say(text.noMemories)}</RequestText>}
      <TickList>
        {groups.map((group) => (
          <TickRow
            key={group.name}
            title={nameOf(group)}
            detail={memoryGroupDetailOf(texts, group)}
            isTicked={group.facts.some(({ isTeam }) => isTeam)}
            isDisabled={card.isLocked}
            onTick={(isTicked) =>
              card.tick(
                group.facts.map(({ factId }) => factId),
                isTicked,
              )
            }
            trailing={
              <Button
                variant="ghost"
                size="sm"
                aria-haspopup="dialog"
                aria-label={say(text.chooseIn, { name: nameOf(group) })}
                onClick={() => setOpenName(group.name)}
              >
                {say(text.choose)}
              </Button>
            }
          />
        ))}
      </TickList>
      <SlotActions
        card={card}
        // What the Bot has just learned is ticked, too.
        apply={{ count: tickedIds.length, about: unsaved.map(({ factId }) => factId), run: save }}
        carriedCount={promotedCountOf(card.draft)}
      />
      {opened && <FactsDialog card={card} group={opened} onClose={() => setOpenName(null)} />}
    </>
  );
}

function FactsDialog({ card, group, onClose }: { card: SlotCard; group: MemoryGroupRow; onClose(): void }) {
  const { say } = useTexts();
  return (
    <SlotDialog
      title={group.name || say(text.memories)}
      onClose={onClose}
      actions={
        <KitDialogAction variant="primary" onClick={onClose}>
          {say(text.done)}
        </KitDialogAction>
      }
    >
      <RequestText>{say(text.factsIntro)}</RequestText>
      <TickList>
        {group.facts.map(({ factId, title, detail, isTeam }) => (
          <TickRow
            key={factId}
            title={title}
            detail={detail}
            isTicked={isTeam}
            isDisabled={card.isLocked}
            onTick={(isTicked) => card.tick([factId], isTicked)}
          />
        ))}
      </TickList>
    </SlotDialog>
  );
}
