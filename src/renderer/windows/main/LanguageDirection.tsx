import { DirectionProvider } from '@base-ui/react/direction-provider';
import type { ReactNode } from 'react';
import { pageDirectionOf } from '../../platform/messages/documentLanguage.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';

/** Menus, popups and arrow keys turn around with the language. */
export function LanguageDirection({ children }: { children: ReactNode }) {
  return <DirectionProvider direction={pageDirectionOf(useTexts().locale)}>{children}</DirectionProvider>;
}
