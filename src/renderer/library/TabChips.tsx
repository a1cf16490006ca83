import type { MessageId } from '../../foundation/messages/defineMessages.ts';
import { KitText } from '../platform/app-kit/text/KitText.tsx';
import { scrollByWheel } from '../platform/behaviours/horizontalScroll.ts';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import type { LibraryTab } from './tabs.ts';

const labels: Readonly<Record<LibraryTab, MessageId>> = {
  pinned: text.pinnedTab,
  all: text.allTab,
  pages: text.pagesTab,
  media: text.mediaTab,
  links: text.linksTab,
  files: text.filesTab,
  apps: text.appsTab,
};

export interface LibraryTabChipsProps {
  tabs: readonly LibraryTab[];
  selected: LibraryTab;
  onSelect(tab: LibraryTab): void;
}

export function LibraryTabChips({ tabs, selected, onSelect }: LibraryTabChipsProps) {
  const say = useTranslate();
  return (
    <div ref={scrollByWheel} className="tamb-library__chips" role="group" aria-label={say(text.types)}>
      {tabs.map((tab) => (
        <KitText
          as="button"
          key={tab}
          type="button"
          level="label"
          weight="medium"
          aria-pressed={tab === selected}
          onClick={() => onSelect(tab)}
        >
          {say(labels[tab])}
        </KitText>
      ))}
    </div>
  );
}
