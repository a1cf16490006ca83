import type { MemoryFact } from '../../../../contracts/host/botMemories.ts';
import type { ReadView } from '../../../client/reads/readView.tsx';
import { InfoPaneRow } from '../../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { dateText } from '../../../platform/messages/dateTexts.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { ListSection } from '../ListSection.tsx';
import { text } from './messages.ts';

interface MemoryListProps {
  read: ReadView<readonly MemoryFact[]>;
}

/** What the Bot has learned for everyone who uses it. */
export function LearnedRules({ read }: MemoryListProps) {
  const { say, locale } = useTexts();
  return (
    <ListSection
      heading={say(text.learnedRules)}
      read={read}
      emptyText={say(text.noLearnedRules)}
      renderRow={(fact) => memoryRow(fact, locale)}
    />
  );
}

/** What the Bot remembers of the viewer alone. */
export function OwnMemories({ read }: MemoryListProps) {
  const { say, locale } = useTexts();
  return (
    <ListSection
      heading={say(text.peopleMemories)}
      read={read}
      emptyText={say(text.noPeopleMemories)}
      renderRow={(fact) => memoryRow(fact, locale)}
    />
  );
}

const memoryRow = ({ factId, text: title, learnedAtMs }: MemoryFact, locale: string) => (
  <InfoPaneRow
    key={factId}
    leadSlot="none"
    wrap="title-and-meta"
    title={title}
    meta={learnedAtMs > 0 && dateText(learnedAtMs, 'date', locale)}
  />
);
