import fontUrl from '../../platform/theme/fonts/figtree-latin-wght-normal.woff2?inline';
import type { DiagramFont } from './diagramResult.ts';

/** The app's own letters. */
export const diagramFont: DiagramFont = {
  family: 'Figtree',
  source: `url("${fontUrl}")`,
  weight: '300 900',
};
