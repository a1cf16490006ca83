/** What a button of a canvas calls. */
export interface PressTarget {
  canvasId: string;
  connector: string;
  tool: string;
}

export const pressKeyOf = ({ canvasId, connector, tool }: PressTarget): string =>
  ['canvas', canvasId, connector, tool].join(' ');

export function pressTargetOf(key: string): PressTarget | null {
  const [kind, canvasId, connector, tool] = key.split(' ');
  return kind === 'canvas' && canvasId && connector && tool ? { canvasId, connector, tool } : null;
}
