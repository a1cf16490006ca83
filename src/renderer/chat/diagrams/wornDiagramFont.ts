import { wornTypeface } from '../../platform/theme/typeface.ts';
import type { DiagramFont } from './diagramResult.ts';

/** The letters that the app wears, where they aren't its own. */
export const loadOtherDiagramFont = async (): Promise<DiagramFont | undefined> =>
  wornTypeface() === 'xvf' ? (await import('./otherDiagramFont.ts')).otherDiagramFont : undefined;
