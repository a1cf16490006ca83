import { positiveInteger, nonBlankText } from '../../foundation/validate/namedValidators.ts';
import { rpcObject, rpcOptional } from '../../foundation/validate/rpcValidator.ts';
import { isBundleId } from './appNames.ts';
import { type Arguments, TARGET_KINDS } from './checkCall.ts';

export interface AppHandle {
  /** Absent while it isn't running. */
  pid?: number | undefined;
  appName: string;
  bundleId: string;
}
export type ListedApp = AppHandle & { index: number };

type Refusal = { kind: 'refused'; error: string };
type Target = { kind: 'relay' } | { kind: 'app'; app: AppHandle } | Refusal;

export interface TargetContext {
  learnedApp(index: number): AppHandle | undefined;
  runningApps(): Promise<{ kind: 'listed'; apps: ListedApp[] } | Refusal>;
  appDisplayName(bundleId: string): Promise<string | undefined>;
}

/** Applications in which a Bot could answer its own requests for consent, or get round them. */
const OFF_LIMITS =
  /orvo-?bot|^com\.apple\.(terminal|systempreferences|securityagent|keychainaccess|passwords|loginwindow|usernotificationcenter)$/i;

const namedTarget = rpcObject({
  pid: rpcOptional(positiveInteger),
  app_name: rpcOptional(nonBlankText),
  bundle_id: rpcOptional(nonBlankText),
});

const refused = (error: string): Refusal => ({ kind: 'refused', error });
const isSameName = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();

function checkTarget(app: AppHandle | undefined, whenMissing: string): Target {
  if (!app) return refused(whenMissing);
  if (!isBundleId(app.bundleId))
    return refused(`${app.appName} has no bundle id by which the user could allow it.`);
  const isOffLimits = OFF_LIMITS.test(app.bundleId) || app.appName.startsWith('Orvo Bot');
  return isOffLimits ? refused(`Computer use may not control ${app.appName}.`) : { kind: 'app', app };
}

async function resolveByIndex({ app_index: index }: Arguments, context: TargetContext): Promise<Target> {
  if (typeof index !== 'number') return refused('The call needs the app_index of a listed application.');
  const missing = `No application has the index ${index}. List the applications again.`;
  const learned = context.learnedApp(index);
  if (learned) return checkTarget(learned, missing);
  const running = await context.runningApps();
  return running.kind === 'refused'
    ? running
    : checkTarget(
        running.apps.find((app) => app.index === index),
        missing,
      );
}

async function resolveByName(args: Arguments, context: TargetContext): Promise<Target> {
  const named = namedTarget.check(args, []);
  if (!named.ok) return refused(`${named.path.join('.')} must be a ${named.expected}.`);
  if (Object.keys(named.value).length !== 1)
    return refused('The call needs exactly one of pid, app_name and bundle_id.');
  const running = await context.runningApps();
  if (running.kind === 'refused') return running;
  const { pid, app_name: name, bundle_id: bundleId } = named.value;
  const found = running.apps.find((app) =>
    pid ? app.pid === pid : name ? isSameName(app.appName, name) : isSameName(app.bundleId, bundleId ?? ''),
  );
  const app =
    found ??
    (bundleId ? { bundleId, appName: (await context.appDisplayName(bundleId)) ?? bundleId } : undefined);
  return checkTarget(app, `No running application ${pid ? `has the pid ${pid}` : `is named "${name}"`}.`);
}

export async function resolveTarget(
  toolId: string,
  args: Arguments,
  context: TargetContext,
): Promise<Target> {
  const kind = TARGET_KINDS.get(toolId);
  if (kind === 'free') return { kind: 'relay' };
  return kind === 'app' ? resolveByIndex(args, context) : resolveByName(args, context);
}

/** The helper hears only of the application that the user was asked about, whatever else the call named. */
export function aimedAt({ pid, bundleId }: AppHandle, args: Arguments): Arguments {
  const { app_index: _index, app_name: _name, ...others } = args;
  return { ...others, pid, bundle_id: bundleId };
}
