import type { ThemeName } from '../../platform/theme/useResolvedTheme.ts';
import { MOST_APP_PX } from './appHeight.ts';

/** The protocol's names for the parts of a theme, with the app's own names for them. */
const VARIABLES: Readonly<Record<string, string>> = {
  '--color-background-primary': 'bg-elevated',
  '--color-background-secondary': 'bg-quinary',
  '--color-background-tertiary': 'bg-quaternary',
  '--color-text-primary': 'text-primary',
  '--color-text-secondary': 'text-secondary',
  '--color-text-tertiary': 'text-tertiary',
  '--color-border-primary': 'stroke-secondary',
  '--color-border-secondary': 'stroke-tertiary',
  '--color-ring-primary': 'accent',
};

/** Computed values, since a frame has none of the app's styles. */
function readStyleVariables(): Record<string, string> {
  const probe = document.body.appendChild(document.createElement('span'));
  try {
    const colors = Object.entries(VARIABLES).map(([name, source]) => {
      probe.style.color = `var(--mivren-${source})`;
      return [name, getComputedStyle(probe).color];
    });
    return { ...Object.fromEntries(colors), '--font-sans': 'system-ui, sans-serif' };
  } finally {
    probe.remove();
  }
}

export interface McpAppToolName {
  toolCallId: string;
  toolName: string;
}

/** What an app is told about its surroundings. */
export const mcpAppHostContext = (
  { toolCallId, toolName }: McpAppToolName,
  theme: ThemeName,
  locale: string,
) => ({
  theme,
  styles: { variables: readStyleVariables() },
  displayMode: 'inline',
  availableDisplayModes: ['inline'],
  containerDimensions: { maxHeight: MOST_APP_PX },
  locale,
  timeZone: new Intl.DateTimeFormat().resolvedOptions().timeZone,
  platform: 'desktop',
  userAgent: 'orvo-bot',
  toolInfo: { id: toolCallId, tool: { name: toolName, inputSchema: { type: 'object' } } },
});

export type McpAppHostContext = ReturnType<typeof mcpAppHostContext>;
