import type { CloudArea, CloudParts } from '../parts.ts';
import { appCommands, appMethods, appScript } from './apps.ts';
import { visualScript } from './visuals.ts';

/** What Bots and connectors show in frames of their own. */
export const frameArea = (parts: CloudParts): CloudArea => ({
  methods: [appMethods()],
  commands: appCommands(),
  gates: { tamb_mcp_apps: true, tamb_visualizations: true },
  scripts: { 'Apps and drawings': { app: appScript(parts), visual: visualScript } },
});
