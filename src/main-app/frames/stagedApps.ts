import { randomBytes } from 'node:crypto';
import activationReporter from '../../bridges/frames/mcpAppActivation.ts?script';
import { frameScript, scriptElement, scriptText } from '../../foundation/frames/frameScripts.ts';
import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { buildMcpAppCsp, type McpAppDomains } from './mcpAppCsp.ts';
import { createStagedDocuments, type StagedDocuments } from './stagedDocuments.ts';

export interface McpAppDocument {
  html: string;
  csp?: McpAppDomains;
  openAiGlobalsJson?: string;
}

export interface StagedApp {
  frameUrl: string;
  /** Tells the page that a report of the user's touch comes from our script, and not from the app. */
  activationKey: string;
}

export interface McpAppServer extends Omit<StagedDocuments, 'put'> {
  stage(document: McpAppDocument): StagedApp;
}

const mcpAppActivationReporterScript = (activationKey: string): string =>
  scriptElement(frameScript(activationReporter, { activationKey }));

/** Some apps look for their tool's call there when they start. */
function globalsScript(json: string | undefined): string {
  const globals = parseJsonOrUndefined(json ?? '');
  return isUnknownRecord(globals) ? scriptElement(`window.openai = ${scriptText(globals)};`) : '';
}

/** Apps of connectors: documents of strangers, which may reach the hosts that they have declared. */
export function createMcpAppServer(isEnabled: () => boolean): McpAppServer {
  const { put, ...served } = createStagedDocuments('tamb-mcp-app://app', isEnabled);
  return {
    ...served,
    stage({ html, csp = {}, openAiGlobalsJson }) {
      const activationKey = randomBytes(16).toString('hex');
      // Ours come first. The browser passes over a second doctype, and a second head.
      const scripts = mcpAppActivationReporterScript(activationKey) + globalsScript(openAiGlobalsJson);
      const document = { html: `<!doctype html>${scripts}${html}`, policy: buildMcpAppCsp(csp) };
      return { frameUrl: put(document), activationKey };
    },
  };
}
