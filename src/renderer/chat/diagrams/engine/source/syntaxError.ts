export interface DiagramSource {
  type: string;
  /** Preprocessed. */
  text: string;
  config: Record<string, unknown>;
}

export interface SyntaxErrorDetails {
  type: string;
  line: number;
  /** From 1; 0 when no column is known. */
  column: number;
  snippet: string;
}

export class TrelkSyntaxError extends Error {
  override readonly name = 'TrelkSyntaxError';
  readonly code = 'syntax';
  readonly details: SyntaxErrorDetails;

  constructor(message: string, details: SyntaxErrorDetails) {
    super(message);
    this.details = details;
  }
}

const LONGEST_SNIPPET = 200;

export function locate(text: string, offset: number): Omit<SyntaxErrorDetails, 'type'> {
  const before = text.slice(0, offset).split('\n');
  const column = before.at(-1)?.length ?? 0;
  const [snippet = ''] = text.slice(offset - column, offset - column + LONGEST_SNIPPET).split(/[\r\n]/, 1);
  return { line: before.length, column: column + 1, snippet };
}

export function syntaxErrorAt(
  { type, text }: Pick<DiagramSource, 'type' | 'text'>,
  offset: number,
  reason: string,
): TrelkSyntaxError {
  const place = locate(text, offset);
  return new TrelkSyntaxError(`Parse error on line ${place.line}: ${reason}\n${place.snippet}`, {
    type,
    ...place,
  });
}
