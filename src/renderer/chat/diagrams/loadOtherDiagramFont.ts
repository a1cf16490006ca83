import { currentTypeface } from '../../platform/theme/typeface.ts';
import type { DiagramFont } from './diagramResult.ts';

/** Loads the font of the typeface that a feature gate turns on. Undefined when the app doesn't use that one. */
export const loadOtherDiagramFont = async (): Promise<DiagramFont | undefined> =>
  currentTypeface() === 'xvf' ? (await import('./otherDiagramFont.ts')).otherDiagramFont : undefined;
