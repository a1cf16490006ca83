import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import type { ListedSection } from '../list/sidebarContents.ts';
import { useSidebar } from '../sidebarContext.ts';
import { ActionItem } from './ActionItem.tsx';
import { text as sectionText } from '../sections/messages.ts';
import { text } from './messages.ts';

export function SectionMenuItems({
  section,
  all,
}: {
  section: ListedSection;
  all: readonly ListedSection[];
}) {
  const say = useTranslate();
  const { sections, state } = useSidebar();
  const { id, isSynthetic } = section;
  const place = all.indexOf(section);
  const [above, below] = [all[place - 1], all[place + 1]];
  return (
    <>
      {!isSynthetic && (
        <ActionItem
          icon="pencil"
          trailing="F2"
          onSelect={() => state.change({ renaming: { kind: 'section', id } })}
        >
          {say(text.rename)}
        </ActionItem>
      )}
      <ActionItem icon="arrow-up" disabled={!above} onSelect={() => above && sections.move(id, above.id)}>
        {say(text.moveUp)}
      </ActionItem>
      <ActionItem icon="arrow-down" disabled={!below} onSelect={() => below && sections.move(id, below.id)}>
        {say(text.moveDown)}
      </ActionItem>
      {!isSynthetic && (
        <ActionItem icon="minus-circle" onSelect={() => void sections.remove(section)}>
          {say(sectionText.remove)}
        </ActionItem>
      )}
    </>
  );
}
