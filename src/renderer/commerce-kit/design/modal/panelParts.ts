import { type ComponentType, createContext, type ReactNode, type Ref, use } from 'react';

interface PartProps {
  className?: string;
  children?: ReactNode;
}

/** The frame of a panel, so that the same steps can stand in a dialog or elsewhere. */
export interface PanelParts {
  Header: ComponentType<{ hideClose?: boolean; onBack?: (() => void) | undefined; children?: ReactNode }>;
  Title: ComponentType<PartProps & { ref?: Ref<HTMLHeadingElement>; tabIndex?: number }>;
  Description: ComponentType<PartProps>;
  Body: ComponentType<PartProps>;
  Footer: ComponentType<PartProps>;
  /** Around all steps of a panel. */
  Surface: ComponentType<PartProps>;
  /** Shows another step, then gives it the focus. */
  swapStep(apply: () => void, focusTarget: () => HTMLElement | null | undefined): void;
}

export const PanelPartsContext = createContext<PanelParts | null>(null);

export function usePanelParts(): PanelParts {
  const parts = use(PanelPartsContext);
  if (!parts)
    throw new Error('A panel must be used within the content of a <Modal>, or another host of its parts');
  return parts;
}
