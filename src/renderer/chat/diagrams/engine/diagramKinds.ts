import type { DrawDiagram } from './drawing.ts';
import { drawArchitecture } from './kinds/architecture/draw.ts';
import { drawBlockDiagram } from './kinds/block/draw.ts';
import { drawC4Diagram } from './kinds/c4/draw.ts';
import { drawClassDiagram } from './kinds/class/draw.ts';
import { drawEntityDiagram } from './kinds/er/draw.ts';
import { drawFlowchart } from './kinds/flowchart/draw.ts';
import { drawGanttChart } from './kinds/gantt/draw.ts';
import { drawGitGraph } from './kinds/git/draw.ts';
import { drawJourney } from './kinds/journey/draw.ts';
import { drawKanban } from './kinds/kanban/draw.ts';
import { drawMindmap } from './kinds/mindmap/draw.ts';
import { drawPacket } from './kinds/packet/draw.ts';
import { drawPieChart } from './kinds/pie/draw.ts';
import { drawQuadrantChart } from './kinds/quadrant/draw.ts';
import { drawRadarChart } from './kinds/radar/draw.ts';
import { drawRequirementDiagram } from './kinds/requirement/draw.ts';
import { drawSankey } from './kinds/sankey/draw.ts';
import { drawSequenceDiagram } from './kinds/sequence/draw.ts';
import { drawStateDiagram } from './kinds/state/draw.ts';
import { drawTimeline } from './kinds/timeline/draw.ts';
import { drawTreemap } from './kinds/treemap/draw.ts';
import { drawXyChart } from './kinds/xychart/draw.ts';

/** A new kind is a folder in `kinds/`, and a line here. */
const kinds: [type: string, header: RegExp, draw: DrawDiagram][] = [
  ['flowchart', /^(?:graph|flowchart(?:-\w+)?)$/, drawFlowchart],
  ['sequence', /^sequencediagram$/, drawSequenceDiagram],
  ['class', /^classdiagram(?:-v2)?$/, drawClassDiagram],
  ['state', /^statediagram(?:-v2)?$/, drawStateDiagram],
  ['er', /^erdiagram$/, drawEntityDiagram],
  ['gantt', /^gantt$/, drawGanttChart],
  ['pie', /^pie$/, drawPieChart],
  ['mindmap', /^mindmap$/, drawMindmap],
  ['timeline', /^timeline$/, drawTimeline],
  ['journey', /^journey$/, drawJourney],
  ['sankey', /^sankey(?:-beta)?$/, drawSankey],
  ['radar', /^radar-beta$/, drawRadarChart],
  ['requirement', /^requirementdiagram$/, drawRequirementDiagram],
  ['block', /^block(?:-beta)?$/, drawBlockDiagram],
  ['quadrant', /^quadrantchart$/, drawQuadrantChart],
  ['xychart', /^xychart(?:-beta)?$/, drawXyChart],
  ['kanban', /^kanban$/, drawKanban],
  ['git', /^gitgraph$/, drawGitGraph],
  ['c4', /^c4(?:context|container|component|dynamic|deployment)$/, drawC4Diagram],
  ['architecture', /^architecture(?:-beta)?$/, drawArchitecture],
  ['packet', /^packet(?:-beta)?$/, drawPacket],
  ['treemap', /^treemap(?:-beta)?$/, drawTreemap],
];

/** Finds the kind of diagram by the first word of the preprocessed text. */
export function kindOf(text: string): { type: string; draw: DrawDiagram } | undefined {
  const word = /^\s*([\w-]+)/.exec(text)?.[1]?.toLowerCase() ?? '';
  const found = kinds.find(([, header]) => header.test(word));
  return found && { type: found[0], draw: found[2] };
}
