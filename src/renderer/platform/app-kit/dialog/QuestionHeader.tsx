import type { AlertSpec } from './ask.ts';
import { KitDialogDescription, KitDialogHeader, KitDialogTitle } from './KitDialog.tsx';

export const QuestionHeader = ({ title, description }: Pick<AlertSpec, 'title' | 'description'>) => (
  <KitDialogHeader>
    <KitDialogTitle>{title}</KitDialogTitle>
    {description && (
      <KitDialogDescription size="md" color="secondary">
        {description}
      </KitDialogDescription>
    )}
  </KitDialogHeader>
);
