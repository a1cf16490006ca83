import { useEffect, useMemo, useSyncExternalStore } from 'react';
import { TABLE_ROW_MARGIN_PX } from '../../markdown/tables/columnSizing.ts';
import { MESSAGE_COLUMN_PX } from '../messageColumn.ts';
import {
  createPlaneWidthEnvironment,
  readContentWidthPx,
  type WidthEnvironment,
} from './widthEnvironment.ts';

/** With the room of the scrollbar beside it, the text begins where the composer's does. */
const column = { horizontalPaddingPx: 16, maxContentWidthPx: MESSAGE_COLUMN_PX };

/** The same measures for the style sheet. */
export const columnVariables: Record<string, string> = {
  '--tamb-plane-padding': `${column.horizontalPaddingPx}px`,
  '--tamb-plane-column': `${column.maxContentWidthPx}px`,
  '--tamb-table-row-margin': `${TABLE_ROW_MARGIN_PX}px`,
};

export const readColumnWidthPx = (viewport: HTMLElement): number => readContentWidthPx(viewport, column);

export function useWidthEnvironment(viewport: HTMLElement | null): WidthEnvironment {
  const environment = useMemo(() => createPlaneWidthEnvironment(viewport, column), [viewport]);
  useEffect(() => environment.arm(), [environment]);
  return useSyncExternalStore(environment.subscribe, environment.read);
}
