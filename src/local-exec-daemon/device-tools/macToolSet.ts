import { errorMessage } from '../../foundation/errors/errorText.ts';
import type {
  DevicePermission,
  DevicePermissionState,
  DeviceToolsClient,
} from '../../foundation/mac-helper/deviceClients.ts';
import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import type { LocalToolOutcome } from '../executor/executorResponse.ts';
import { CANCELLED } from '../executor/inFlight.ts';
import {
  succeededWith,
  failedWith,
  type LocalToolSet,
  type ToolRun,
  withheldAppUse,
} from '../executor/toolSet.ts';
import type { CompanionClient } from './companion.ts';
import { APP_BY_TOOL, devicePermissionText, MAC_APPS } from './macApps.ts';
import { createMailCompanionClient } from './mail/mailCompanion.ts';
import { createMailSender, type MailSettings } from './mail/sendMail.ts';
import { ToolError } from './toolError.ts';
import { TOOL } from './toolIds.ts';

export interface MacToolDeps {
  client: DeviceToolsClient;
  helperName: string;
  mailSettings: MailSettings;
}

/** Ends a tool whose consent was withdrawn while it worked. */
class WithheldError extends Error {
  readonly outcome: LocalToolOutcome;

  constructor(outcome: LocalToolOutcome) {
    super('The app may no longer be used.');
    this.outcome = outcome;
  }
}

/** Calendar, Reminders, Contacts, Notes and Mail. The user allows each app twice: to a Bot, and to the helper. */
export function createMacToolSet({ client, helperName, mailSettings }: MacToolDeps): LocalToolSet {
  const runMailSendTool = createMailSender(createMailCompanionClient(client), mailSettings);
  /** The permissions as last heard. An idle helper isn't woken just to be asked. */
  let states: Partial<Record<string, DevicePermissionState>> = {};

  async function obtainPermission(app: DevicePermission, run: ToolRun): Promise<boolean> {
    const { signal } = run;
    states[app] = await client.status(app, { signal, retryAcrossIdleExit: true });
    if (states[app] !== 'needs_permission') return states[app] === 'ready';
    run.permissionPending(`macOS is asking the user to allow access to ${MAC_APPS[app].name}.`);
    const answer = (states[app] = await client.requestPermission(app, { signal }));
    if (answer === 'ready') run.permissionGranted();
    return answer === 'ready';
  }

  return {
    offers: (toolId) => APP_BY_TOOL.has(toolId),
    localToolHelperName: () => helperName,

    async localTools() {
      states = await client.statuses({ launch: false }).catch(() => states);
      const offered = [...APP_BY_TOOL].filter(
        ([toolId]) => toolId !== TOOL.sendMail || mailSettings.sendEnabled(),
      );
      return {
        device: offered.map(([toolId, app]) => ({
          toolId,
          state: states[app] ?? 'needs_permission',
          features: [],
        })),
      };
    },

    consentApp(toolId) {
      const app = APP_BY_TOOL.get(toolId);
      // A send has an approval of its own, for exactly that mail.
      return app && toolId !== TOOL.sendMail ? MAC_APPS[app] : undefined;
    },

    async run(call, run) {
      const { toolId, inputJson } = call;
      const app = APP_BY_TOOL.get(toolId);
      if (!app) return failedWith(`This Mac has no "${toolId}" tool.`);
      if (toolId === TOOL.sendMail) return runMailSendTool(call, run);
      const input = parseJsonOrUndefined(inputJson.trim() || '{}');
      if (input === undefined) return failedWith(`invalid_input: ${toolId}: the input is not JSON`);
      try {
        const { runMacDeviceTool } = await import('./runMacDeviceTool.ts');
        if (!(await obtainPermission(app, run))) return failedWith(devicePermissionText(app, helperName));
        // Checked before each call: the system's prompt may have been open for minutes, and a write follows several
        // reads.
        const whileAllowed: CompanionClient = {
          async call(...request) {
            const withheld = withheldAppUse(run, MAC_APPS[app]);
            if (withheld) throw new WithheldError(withheld);
            return client.call(...request);
          },
        };
        return succeededWith(
          await (toolId === TOOL.mailAccounts
            ? createMailCompanionClient(whileAllowed).accounts(run.signal)
            : runMacDeviceTool(whileAllowed, toolId, input, run.receivedAtMs, run.signal)),
        );
      } catch (error) {
        if (run.signal.aborted) return failedWith(CANCELLED);
        if (error instanceof WithheldError) return error.outcome;
        return failedWith(
          error instanceof ToolError ? `${error.code}: ${error.message}` : errorMessage(error),
        );
      }
    },
  };
}
