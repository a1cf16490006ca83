import { useState } from 'react';
import { RequestText } from '../../chat/answers/RequestCard.tsx';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { KitDialogAction } from '../../platform/app-kit/dialog/actions.tsx';
import { KitTile } from '../../platform/app-kit/rows/KitTile.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { SlotDialog } from './SlotDialog.tsx';
import type { SlotCard } from './useSlotCard.ts';

/** What the card has carried over in this session. */
export function SlotResult({ card }: { card: SlotCard }) {
  const say = useTranslate();
  const [isListOpen, setListOpen] = useState(false);
  const { promoted, resultLines = [] } = card.draft;
  const { created = [], alreadyInTeam = [], keptPrivateCount = 0 } = promoted ?? {};
  const lines = [
    ...resultLines,
    ...(alreadyInTeam.length > 0 ? [say(text.alreadyKnown, { known: alreadyInTeam.length })] : []),
    ...(keptPrivateCount > 0 ? [say(text.keptPrivate, { 0: keptPrivateCount })] : []),
  ];
  if (lines.length === 0 && created.length === 0) return null;
  const close = () => setListOpen(false);
  return (
    <div className="tamb-setup-result" role="status">
      {created.length > 0 && (
        <Button variant="secondary" size="sm" aria-haspopup="dialog" onClick={() => setListOpen(true)}>
          {say(text.showNewMemories, { count: created.length })}
        </Button>
      )}
      {lines.map((line) => (
        <RequestText key={line}>{line}</RequestText>
      ))}
      {isListOpen && (
        <SlotDialog
          title={say(text.newMemories)}
          onClose={close}
          actions={
            <KitDialogAction variant="ghost" onClick={close}>
              {say(text.done)}
            </KitDialogAction>
          }
        >
          <KitTile icon="brain" />
          <ul className="tamb-setup-rows" aria-label={say(text.newMemories)}>
            {created.map((fact) => (
              <li key={fact.factId} className="tamb-setup-row" dir="auto">
                {fact.text}
              </li>
            ))}
          </ul>
        </SlotDialog>
      )}
    </div>
  );
}
