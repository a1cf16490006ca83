import { type PositionMap, sourceOffsetOf } from './positionMap.ts';
import { type PreprocessedSource, preprocessDiagramSource } from './preprocess.ts';
import { locate, TrelkSyntaxError } from './syntaxError.ts';

/** Runs a parser over the preprocessed source. Its syntax errors get the lines and columns of the author's text. */
export function parseWithSourcePositions<Result>(
  source: string,
  parse: (preprocessed: PreprocessedSource) => Result,
): Result {
  const map: PositionMap = [];
  const preprocessed = preprocessDiagramSource(source, map);
  try {
    return parse(preprocessed);
  } catch (error) {
    if (!(error instanceof TrelkSyntaxError) || map.length === 0) throw error;
    const { text } = preprocessed;
    const { type, line, column, snippet } = error.details;
    const lines = text.split('\n');
    if (line < 1 || line > lines.length) throw error;

    const offset = lines
      .slice(0, line - 1)
      .reduce((sum, { length }) => sum + length + 1, Math.max(0, column - 1));
    const place = locate(
      source,
      offset < text.length ? sourceOffsetOf(map, offset) : sourceOffsetOf(map, text.length - 1) + 1,
    );
    const [first = '', ...rest] = error.message.split('\n');
    const message = [
      first.replace(`line ${line}`, `line ${place.line}`),
      ...rest.map((part) => (snippet ? part.replace(snippet, () => place.snippet) : part)),
    ].join('\n');
    throw new TrelkSyntaxError(message, {
      type,
      line: place.line,
      column: column && place.column,
      snippet: snippet && place.snippet,
    });
  }
}
