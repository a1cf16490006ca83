export const isBlankLine = (line: string): boolean => !/\S/.test(line);
export const isIndented = (line: string): boolean => /^[ \t]/.test(line);
export const isListItem = (line: string): boolean => /^[ \t]*(?:[-+*]|\d{1,9}[.)])(?:[ \t]|$)/.test(line);

export const startsDefinition = (line: string): boolean => /^\[[^\]]{1,999}\]:/.test(line);

/** Whether the text defines links or footnotes, which every part of it may refer to. */
export const hasDefinitions = (text: string): boolean =>
  text.includes(']:') && /^[ \t>]{0,8}\[[^\]\n]{1,999}\]:/m.test(text);
