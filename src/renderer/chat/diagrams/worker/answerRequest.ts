import type { DiagramRequest, DiagramResult } from '../diagramResult.ts';
import { renderDiagram, reportedTypeOf } from '../engine/renderDiagram.ts';
import { TrelkSyntaxError } from '../engine/source/syntaxError.ts';
import type { TextMeasurer } from '../engine/text/runs.ts';

export type WorkerMessage = DiagramResult | { kind: 'threw'; error: unknown };

export function answerRequest(request: DiagramRequest, measurer: TextMeasurer): WorkerMessage {
  try {
    return renderDiagram(request, measurer);
  } catch (error) {
    // Its message quotes the author, so it must not end up in an error report.
    if (error instanceof TrelkSyntaxError)
      return {
        kind: 'fallback',
        reason: 'unsupported-syntax',
        diagramType: reportedTypeOf(error.details.type),
      };
    // The stack is used up: the source nests too deeply.
    if (error instanceof RangeError) return { kind: 'fallback', reason: 'too-large', diagramType: 'other' };
    return { kind: 'threw', error };
  }
}
