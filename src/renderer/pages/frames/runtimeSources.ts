import type { VisualizationRuntime } from '../../../foundation/frames/visualizationFrame.ts';

/** The libraries that frames may ask for, as scripts. Each loads on its first use. */
const sources: Record<VisualizationRuntime, () => Promise<{ default: string }>> = {
  d3: () => import('../../../bridges/frames/runtimes/d3.ts?script'),
  three: () => import('../../../bridges/frames/runtimes/three.ts?script'),
};

export async function loadRuntimeSources<Name extends VisualizationRuntime>(
  names: readonly Name[],
): Promise<Record<Name, string>> {
  const loaded = await Promise.all(names.map(async (name) => [name, (await sources[name]()).default]));
  return Object.fromEntries(loaded) as Record<Name, string>;
}
