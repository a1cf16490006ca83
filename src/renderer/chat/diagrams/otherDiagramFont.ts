import fontUrl from '../../platform/theme/fonts/inter-latin-wght-normal.woff2?inline';
import type { DiagramFont } from './diagramResult.ts';

/** The font of the typeface that a feature gate turns on. */
export const otherDiagramFont: DiagramFont = {
  family: 'Inter',
  source: `url("${fontUrl}")`,
  weight: '100 900',
};
