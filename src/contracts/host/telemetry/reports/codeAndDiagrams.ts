import {
  CODE_CHAR_BUCKETS,
  CODE_LANGUAGES,
  CODE_LINE_BUCKETS,
  CODE_SAMPLING,
  CODE_SURFACES,
  CODE_TOKENIZERS,
  DIAGRAM_ENGINES,
  DIAGRAM_FALLBACKS,
  DIAGRAM_TYPES,
} from '../../reportValues.ts';
import { BOUNDARY_ERROR_CLASSES } from '../boundaryErrorClasses.ts';
import { report, variants } from '../reportShape.ts';
import { atLeast0, member, optional } from '../rules.ts';

export const codeHighlightReport = report({
  surface: member(CODE_SURFACES),
  tokenizer: member(CODE_TOKENIZERS),
  language: member(CODE_LANGUAGES),
  charBucket: member(CODE_CHAR_BUCKETS),
  lineBucket: member(CODE_LINE_BUCKETS),
  firstColorMs: atLeast0,
  longestTaskMs: optional(atLeast0),
  sampleOneIn: member(CODE_SAMPLING),
});

const diagram = { engine: member(DIAGRAM_ENGINES), diagramType: member(DIAGRAM_TYPES) };

export const diagramRenderedReport = variants('outcome', {
  rendered: report(diagram),
  fallback: report({ ...diagram, fallbackReason: member(DIAGRAM_FALLBACKS) }),
  threw: report({ ...diagram, errorClass: member(['TrelkSyntaxError', ...BOUNDARY_ERROR_CLASSES]) }),
});
