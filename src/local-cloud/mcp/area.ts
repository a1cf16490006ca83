import type { CloudArea, CloudParts } from '../parts.ts';
import { mcpBoxCommands } from './boxCommands.ts';
import { connectorMethods } from './connectorMethods.ts';
import { mcpScript } from './mcpScript.ts';
import { pluginMethods } from './pluginMethods.ts';
import { sampleServerPaths } from './roads.ts';

/** Connectors and the plugins that bring them. Every listing and call of a tool is a real session. */
export const mcpArea = (parts: CloudParts): CloudArea => ({
  methods: [connectorMethods(parts), pluginMethods(parts)],
  commands: mcpBoxCommands(parts),
  paths: sampleServerPaths(parts.accounts),
  gates: {
    orvo_bot_apple_apps: true,
    orvo_bot_desktop_catalog_blocked_plugins: true,
    tamb_catalog_first: true,
    tamb_connect_apps_ready: true,
    tamb_connector_suites: true,
    tamb_google_suite: true,
    tamb_mac_mail_drafts: true,
    tamb_messages_tools: true,
    tamb_microsoft_suite: true,
    tamb_microsoft_work_default: true,
    tamb_quickbooks_privacy: true,
  },
  scripts: { 'Connected tools': { mcp: mcpScript(parts) } },
});
