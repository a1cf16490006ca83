import { KitMenu } from '../../../platform/app-kit/floating/KitMenu.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { sectionNameOf } from '../sections/Sections.tsx';
import { text } from '../sections/messages.ts';

export interface MoveToSectionProps {
  sections: readonly { id: string; name: string }[];
  /** Null for several Bots. */
  currentSectionId: string | null;
  batchCount: number;
  onMoveToSection(sectionId: string): void;
  onMoveToNewSection(): void;
}

export function MoveToSectionItems({
  sections,
  currentSectionId,
  batchCount,
  onMoveToSection,
  onMoveToNewSection,
}: MoveToSectionProps) {
  const texts = useTexts();
  return (
    <>
      {sections.length > 0 && (
        <KitMenu.Section>
          {sections.map((section) => (
            <KitMenu.Item
              key={section.id}
              leading={<Icon name={section.id === currentSectionId ? 'check' : 'folder'} />}
              {...(currentSectionId !== null && { radioChecked: section.id === currentSectionId })}
              onSelect={() => onMoveToSection(section.id)}
            >
              {sectionNameOf(section, texts)}
            </KitMenu.Item>
          ))}
        </KitMenu.Section>
      )}
      <KitMenu.Section>
        <KitMenu.Item leading={<Icon name="folder-plus" />} onSelect={onMoveToNewSection}>
          {sections.length > 0 ? texts.say(text.create) : texts.say(text.moveToNew, { batchCount })}
        </KitMenu.Item>
      </KitMenu.Section>
    </>
  );
}
