import { DirectionProvider } from '@base-ui/react/direction-provider';
import type { ReactNode } from 'react';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { directionOf } from './dressDocument.ts';

/** Menus, popups and arrow keys turn around with the language. */
export function LanguageDirection({ children }: { children: ReactNode }) {
  return <DirectionProvider direction={directionOf(useTexts().locale)}>{children}</DirectionProvider>;
}
