import {
  GROUND_VARIABLE,
  type GlobalOptions,
  SERIES_VARIABLES,
} from '../../foundation/frames/visualizationFrame.ts';
import { solidColor } from '../../foundation/frames/solidColor.ts';
import { followBounds } from './visualizationBounds.ts';
import { createStateSaver } from './visualizationState.ts';
import { createSceneTools } from './sceneTools.ts';

/** Defines `TambViz`, by which the code of a visualization fits itself into the app. */
declare const options: GlobalOptions;

const { themeVariables, label, runtimes, bounds, state } = options;
const series = SERIES_VARIABLES.flatMap((name) => themeVariables[name] ?? []);
const ground = themeVariables[GROUND_VARIABLE] ?? '';
const solid = Object.entries(themeVariables).flatMap(([name, value]) => {
  const color = solidColor(value, ground);
  return color ? [[name, color]] : [];
});

const room = followBounds(bounds);
const TambViz = Object.freeze({
  tokens: Object.freeze({ ...themeVariables }),
  series: Object.freeze(series),
  color: (index: number) => series[index % series.length],
  solid: Object.freeze(Object.fromEntries(solid)),
  bounds: room,
  setState: createStateSaver(),
  /** What was saved when this visualization was shown before. */
  state: state === null ? null : (JSON.parse(state) as unknown),
  ...(runtimes.includes('three') && createSceneTools({ label, bounds: room })),
});
Object.defineProperty(globalThis, 'TambViz', { value: TambViz });
