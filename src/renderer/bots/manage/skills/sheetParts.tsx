import { type ReactNode, useRef } from 'react';
import { skillBodyOf } from '../../../../foundation/model/bots/skillFrontMatter.ts';
import { skillTitleOf } from '../../../../foundation/model/bots/skillNames.ts';
import { MarkdownProseView } from '../../../chat/markdown/MarkdownProseView.tsx';
import { UnsavedContext, useUnsavedGuard } from '../../../client/notices/unsavedGuard.ts';
import { KitDialogActions } from '../../../platform/app-kit/dialog/actions.tsx';
import {
  KitDialogBody,
  KitDialogClose,
  KitDialogDescription,
  KitDialogHeader,
  KitDialogTitle,
} from '../../../platform/app-kit/dialog/KitDialog.tsx';
import { KitSheet } from '../../../platform/app-kit/dialog/KitSheet.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useReadingFocus } from '../../../platform/behaviours/useReadingFocus.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import './skills.css';
import type { SkillDraft } from './slotEntries.ts';

export function SkillSheet({ onClose, children }: { onClose(): void; children: ReactNode }) {
  const { notes, close } = useUnsavedGuard(onClose);
  return (
    <KitSheet open className="tamb-skill-sheet" variant="form" onClose={close}>
      <UnsavedContext value={notes}>{children}</UnsavedContext>
    </KitSheet>
  );
}

interface StepProps {
  title: string;
  description?: string;
  error?: string | null;
  actions?: ReactNode;
  children: ReactNode;
}

export const SheetStep = ({ title, description, error, actions, children }: StepProps) => (
  <>
    <KitDialogHeader>
      <KitDialogTitle>
        <bdi>{title}</bdi>
      </KitDialogTitle>
      {description && (
        <KitDialogDescription size="md" color="secondary" dir="auto">
          {description}
        </KitDialogDescription>
      )}
    </KitDialogHeader>
    <KitDialogBody>
      <div className="tamb-skill-sheet__body">
        {children}
        {error && (
          <KitText as="p" role="alert" level="label" color="red">
            {error}
          </KitText>
        )}
      </div>
    </KitDialogBody>
    {actions && <KitDialogActions>{actions}</KitDialogActions>}
    <KitDialogClose />
  </>
);

/**
 * A skill's document. The sheet's body scrolls, and fades where more lies below. The text has the focus at first: a
 * user who scrolls on with the space bar would otherwise press the first button, which may remove the skill.
 */
export function DocumentStep({
  skill,
  ...step
}: { skill: SkillDraft } & Pick<StepProps, 'error' | 'actions'>) {
  const { locale } = useTexts();
  const text = useRef<HTMLDivElement>(null);
  useReadingFocus(text);
  return (
    <SheetStep title={skillTitleOf(skill.name, locale)} description={skill.description} {...step}>
      <div ref={text} className="tamb-skill-sheet__document" tabIndex={0}>
        <MarkdownProseView content={skillBodyOf(skill.body)} />
      </div>
    </SheetStep>
  );
}
