import { log } from '../exec/log.ts';
import { succeededWith, failedWith, type LocalToolSet, withheldAppUse } from '../executor/toolSet.ts';
import { appDisplayName } from './appNames.ts';
import { asksForPermission, type CallOutcome, callHelper } from './callHelper.ts';
import { type Arguments, checkCall, LIST_APPS, TARGET_KINDS } from './checkCall.ts';
import { createHelperConnection, type HelperCommand, type HelperConnection } from './helperConnection.ts';
import { aimedAt, type AppHandle, resolveTarget } from './resolveTarget.ts';
import { createScreenshotSaver } from './screenshots.ts';

const MAX_LEARNED_APPS = 2000;
const NEEDS_PERMISSION =
  'Computer use needs Accessibility and Screen Recording, which the user can turn on in System Settings > Privacy & Security.';

export interface ComputerUseDeps {
  /** Finds the helper, on first use. */
  findHelper(): Promise<HelperCommand>;
  screenshotFolder: string;
}

/** Lets a Bot see and operate the user's applications, each once the user has allowed that one. */
export function createComputerUseToolSet({ findHelper, screenshotFolder }: ComputerUseDeps): LocalToolSet {
  const { withSavedScreenshots } = createScreenshotSaver(screenshotFolder, log.warn);
  /** An index means what it meant when that conversation last saw it listed. */
  const learned = new Map<string, AppHandle>();
  let connection: HelperConnection | undefined;

  return {
    offers: (toolId) => TARGET_KINDS.has(toolId),
    localTools: async () => ({ computerUse: [...TARGET_KINDS.keys()] }),
    consentApp: () => undefined,
    close: async () => connection?.close(),

    async run(unchecked, run) {
      const call = checkCall(unchecked);
      if (call.kind === 'invalid') return failedWith(call.error);
      const command = await findHelper();
      const helper = (connection ??= createHelperConnection(command));
      const keyOf = (index: number) => JSON.stringify([run.origin.accountScope, call.conversationId, index]);

      async function ask(name: string, args: Arguments): Promise<CallOutcome> {
        const refusal = run.refusal();
        if (refusal !== undefined) return { kind: 'failed', error: refusal };
        const outcome = await callHelper(helper, name, args, run.signal);
        if (outcome.kind === 'failed' || !asksForPermission(outcome.result)) return outcome;
        run.permissionPending(NEEDS_PERMISSION);
        return { kind: 'failed', error: NEEDS_PERMISSION };
      }

      const target = await resolveTarget(call.toolId, call.arguments, {
        appDisplayName,
        learnedApp: (index) => learned.get(keyOf(index)),
        async runningApps() {
          const listed = await ask(LIST_APPS, {});
          if (listed.kind === 'failed') return { kind: 'refused', error: listed.error };
          if (listed.result.isError)
            return { kind: 'refused', error: "The running applications couldn't be listed." };
          return { kind: 'listed', apps: listed.apps };
        },
      });
      if (target.kind === 'refused') return failedWith(target.error);
      const app = target.kind === 'app' ? target.app : undefined;
      const withheld = app && withheldAppUse(run, { bundleId: app.bundleId, name: app.appName });
      if (withheld) return withheld;

      const outcome = await ask(call.toolId, app ? aimedAt(app, call.arguments) : call.arguments);
      if (outcome.kind === 'failed') return failedWith(outcome.error);
      for (const listed of outcome.apps) learned.set(keyOf(listed.index), listed);
      for (const oldest of [...learned.keys()].slice(0, -MAX_LEARNED_APPS)) learned.delete(oldest);
      return succeededWith(await withSavedScreenshots(outcome.result));
    },
  };
}
