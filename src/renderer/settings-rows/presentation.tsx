import { createContext, type ReactNode, use } from 'react';
import { invariant } from '../../foundation/errors/invariant.ts';

/** What a setting may ask of the surface that shows it. */
export interface SettingsPresentation {
  close(): void;
}

const PresentationContext = createContext<SettingsPresentation | null>(null);

export const SettingsPresentationProvider = (props: {
  presentation: SettingsPresentation;
  children: ReactNode;
}) => <PresentationContext value={props.presentation}>{props.children}</PresentationContext>;

export function useSettingsPresentation(): SettingsPresentation {
  const presentation = use(PresentationContext);
  invariant(presentation, 'useSettingsPresentation: no SettingsPresentationProvider above this component');
  return presentation;
}
