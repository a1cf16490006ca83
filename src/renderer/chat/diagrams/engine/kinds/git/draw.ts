import type { DrawDiagram } from '../../drawing.ts';
import { seriesColour } from '../../palette.ts';
import { settingsOf } from '../../source/settings.ts';
import { drawHorizontalGraph } from './drawHorizontal.ts';
import { drawUprightGraph } from './drawUpright.ts';
import { parseGitGraph } from './parse.ts';

export const drawGitGraph: DrawDiagram = (source, label) => {
  const graph = parseGitGraph(source);
  const { showBranches, showCommitLabel, parallelCommits } = settingsOf(source, 'gitGraph');
  const look = {
    showsBranches: showBranches !== false,
    showsTexts: showCommitLabel !== false,
    isParallel: parallelCommits === true,
    colourOf: (branch: string) => seriesColour(graph.branches.indexOf(branch)),
  };
  return graph.direction === 'LR'
    ? drawHorizontalGraph(graph, look, label)
    : drawUprightGraph(graph, look, label);
};
