import { parseJsonOrUndefined } from '../../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { MOST_APP_PX } from './appHeight.ts';

export interface ToolCallTexts {
  toolArgumentsJson?: string | undefined;
  toolResultJson?: string | undefined;
}

const recordIn = (json: string | undefined) => {
  const value = parseJsonOrUndefined(json ?? '');
  return isUnknownRecord(value) ? value : null;
};

export const toolInputOf = ({ toolArgumentsJson }: ToolCallTexts): unknown =>
  parseJsonOrUndefined(toolArgumentsJson ?? '') ?? {};

export const toolResultOf = ({ toolResultJson }: ToolCallTexts) => recordIn(toolResultJson);

/** Globals for apps that look for their tool's call when they start, instead of asking for it. */
export function mcpAppFrameGlobals(call: ToolCallTexts) {
  const result = toolResultOf(call);
  const memberOf = (name: string) => (isUnknownRecord(result?.[name]) ? result[name] : null);
  return {
    toolInput: toolInputOf(call),
    toolOutput: memberOf('structuredContent'),
    toolResponseMetadata: memberOf('_meta'),
    widgetState: null,
    maxHeight: MOST_APP_PX,
    displayMode: 'inline',
    userAgent: { device: { type: 'desktop' }, capabilities: { hover: true, touch: false } },
    safeArea: { insets: { top: 0, bottom: 0, left: 0, right: 0 } },
  };
}
