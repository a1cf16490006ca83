import type { ReactNode } from 'react';
import { SelectionActions, type SelectionActionsProps } from './SelectionActions.tsx';
import { SOURCE_LABEL_ATTRIBUTE, SURFACE_ATTRIBUTE } from './selectionSnapshot.ts';

export interface SelectionSurfaceProps extends SelectionActionsProps {
  canQuote: boolean;
  sourceLabel?: string | undefined;
  children: ReactNode;
}

/** Text selected in here can be added to the prompt. */
export const SelectionSurface = ({ canQuote, sourceLabel, children, ...actions }: SelectionSurfaceProps) => (
  <div
    className="tamb-selection-surface"
    {...(canQuote && { [SURFACE_ATTRIBUTE]: actions.surfaceId, [SOURCE_LABEL_ATTRIBUTE]: sourceLabel })}
  >
    {children}
    {canQuote && <SelectionActions {...actions} />}
  </div>
);
