import type { CSSProperties } from 'react';
import { botLabel } from '../../../foundation/model/bots/agentDisplayName.ts';
import { useSteadyOrder } from '../../../foundation/page/useSteadyOrder.ts';
import { AgentAvatar } from '../../avatars/AgentAvatar.tsx';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { KitSelect } from '../../platform/app-kit/fields/KitSelect.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/** The Bot or chat that a new task goes to. */
export interface ComposerTarget {
  bots: readonly AgentRow[];
  bot: AgentRow;
  /** The Bot that the task was begun for isn't there any more, and `bot` only stands in until another is picked. */
  isGone?: boolean;
  onPickBot(agentId: string): void;
}

interface BotPickerProps {
  target: ComposerTarget;
  /** A chip stands by itself, and the Bot's face fills its height. */
  appearance?: 'chip' | 'inline';
  /**
   * Takes the focus. Otherwise a blank typed next would open the list again, and the next word would pick another Bot.
   */
  onDone(): void;
}

/** Reaches beyond the place of a picture of 16 px, up to the chip's edge. */
const fillingChip: CSSProperties = { display: 'block', margin: '-4px 0 -4px -8px' };

export function BotPicker({
  target: { bots, bot, isGone, onPickBot },
  appearance = 'inline',
  onDone,
}: BotPickerProps) {
  const texts = useTexts();
  const pickedId = isGone ? null : bot.id;
  return (
    <KitSelect
      choosesByTab
      ariaLabel={texts.say(text.pickBot)}
      variant={appearance === 'chip' ? 'secondary' : 'ghost'}
      shape="pill"
      placement="top-start"
      placeholder={texts.say(text.pickBot)}
      leading={
        isGone ? undefined : appearance === 'chip' ? (
          <span style={fillingChip}>
            <AgentAvatar agent={bot} fillPx={24} />
          </span>
        ) : (
          <AgentAvatar agent={bot} fillPx={16} />
        )
      }
      options={useSteadyOrder(bots, 'id').map((one) => ({
        value: one.id,
        label: botLabel(one, texts),
        leading: <AgentAvatar agent={one} fillPx={16} />,
      }))}
      value={pickedId}
      onValueChange={(id) => id !== null && id !== pickedId && onPickBot(id)}
      // An option takes the focus once it was pressed, and would keep it until the list has faded out.
      onOpenChange={(isOpen) => isOpen || queueMicrotask(onDone)}
      finalFocus={() => {
        onDone();
        return false;
      }}
    />
  );
}
