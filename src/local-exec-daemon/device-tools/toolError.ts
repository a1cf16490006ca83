type ToolErrorCode =
  | 'invalid_input'
  | 'not_found'
  | 'target_mismatch'
  | 'unsupported'
  | 'not_writable'
  | 'ambiguous'
  | 'unconfirmed';

/** Its text is for the Bot: what wasn't done, why, and what to do next. */
export class ToolError extends Error {
  override readonly name = 'ToolError';
  readonly code: ToolErrorCode;

  constructor(code: ToolErrorCode, message: string) {
    super(message);
    this.code = code;
  }
}

export const invalidInput = (toolId: string, problem: string): ToolError =>
  new ToolError('invalid_input', `${toolId}: ${problem}`);

export const quoted = (text: string): string => `"${text}"`;
