import { proposedItemsOf } from '../../../card-formats/setupProposals.ts';
import { isSetupSlotAwaiting } from '../../../card-formats/teamSharedSetup.ts';
import { skillTitleOf } from '../../../foundation/model/bots/skillNames.ts';
import { keepFocusInRow } from '../../chat/answers/RequestCard.tsx';
import { PluginIcon } from '../../connectors/catalog/PluginIcon.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { text } from './messages.ts';
import { NameSummary } from './NameSummary.tsx';
import { SlotResult } from './SlotResult.tsx';
import { SLOT_ICONS } from './slotLooks.ts';
import { useShownAnswer } from './useShownAnswer.ts';
import type { SlotCard } from './useSlotCard.ts';

/** A step that the user is done with, in one line that unfolds. */
export function SlotChip({ card }: { card: SlotCard }) {
  const { say, locale } = useTexts();
  const { kind, slot } = card;
  const { count, positions, plugins } = useShownAnswer(card);
  const names = proposedItemsOf(slot).map(({ name }) =>
    kind === 'skills' ? skillTitleOf(name, locale) : name,
  );
  const nothing = say(isSetupSlotAwaiting(slot) ? text.unanswered : text.skipped);
  return (
    <div className="tamb-setup-chip">
      <button
        type="button"
        aria-expanded={false}
        onClick={({ currentTarget }) => {
          keepFocusInRow(currentTarget);
          card.setExpanded(true);
        }}
      >
        <Icon name={SLOT_ICONS[kind]} size="sm" aria-hidden />
        <span className="tamb-setup-chip__label">{say(text[kind])}</span>{' '}
        <NameSummary
          names={
            plugins?.map(({ displayName }) => displayName) ??
            positions.flatMap((position) => names[position] ?? [])
          }
          icons={plugins?.map(({ pluginId, displayName }) => (
            <PluginIcon key={pluginId} pluginId={pluginId} name={displayName} size={16} />
          ))}
          emptyLabel={count > 0 ? say(text.carried, { count }) : nothing}
        />
        <Icon name="chevron-down" size="xs" aria-hidden />
      </button>
      <SlotResult card={card} />
    </div>
  );
}
