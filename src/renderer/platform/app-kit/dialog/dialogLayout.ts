import { createContext, type RefObject } from 'react';

/** "rich" has a picture or much text, "form" has fields. */
export type DialogVariant = 'plain' | 'rich' | 'form';

export interface DialogLayout {
  variant: DialogVariant;
  isWideInset: boolean;
}

export const DialogLayoutContext = createContext<DialogLayout>({ variant: 'plain', isWideInset: false });

/** Attributes by which the style sheet sets the spacing of a part. */
export const layoutMarks = ({ variant, isWideInset }: DialogLayout) => ({
  'data-variant': variant,
  'data-wide-inset': isWideInset || undefined,
});

/** The action that gets the focus when the dialog opens, where the dialog wants that. */
export const InitialFocusContext = createContext<RefObject<HTMLButtonElement | null> | null>(null);
