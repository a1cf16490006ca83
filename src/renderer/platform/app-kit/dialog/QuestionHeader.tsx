import type { ReactNode } from 'react';
import type { AlertSpec } from './ask.ts';
import { KitDialogDescription, KitDialogHeader, KitDialogTitle } from './KitDialog.tsx';

interface QuestionHeaderProps extends Pick<AlertSpec, 'title' | 'description'> {
  mark?: ReactNode;
}

export const QuestionHeader = ({ title, description, mark }: QuestionHeaderProps) => (
  <KitDialogHeader>
    {mark && (
      <div aria-hidden style={{ marginBlockEnd: 'var(--mivren-spacing-2)' }}>
        {mark}
      </div>
    )}
    <KitDialogTitle>{title}</KitDialogTitle>
    {description && (
      <KitDialogDescription size="md" color="secondary">
        {description}
      </KitDialogDescription>
    )}
  </KitDialogHeader>
);
