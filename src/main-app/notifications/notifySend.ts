import { type ChildProcess, execFile, spawn } from 'node:child_process';
import { promisify } from 'node:util';
import type { Notice, NoticeOptions, System } from '../../desktop-runtime/contract/system.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import { createEvents } from '../../foundation/ports/listeners.ts';

export interface NotificationFactoryDeps {
  fallback: System['notice'];
  appName: string;
  desktopEntry: string | undefined;
  icon: string;
  pid: number;
  /** For desktops that draw the click as a button. */
  openLabel(): string;
  env: NodeJS.ProcessEnv;
}

const TOOL = 'notify-send';
const CLICK = 'default';
/** Each open one is a waiting process. */
const OPEN_TOAST_LIMIT = 8;
const PASSED_VARIABLES = ['PATH', 'HOME', 'DISPLAY', 'DBUS_SESSION_BUS_ADDRESS', 'XDG_RUNTIME_DIR'];

/** Shows notices through `notify-send` once that has proved usable, and through the runtime otherwise. */
export function createDesktopNotificationFactory(deps: NotificationFactoryDeps): System['notice'] {
  const { fallback } = deps;
  // Sets a UTF-8 locale, since the tool refuses other than ASCII text without one.
  const env = {
    ...Object.fromEntries(PASSED_VARIABLES.map((name) => [name, deps.env[name]])),
    LC_ALL: 'C.UTF-8',
  };
  const open = new Set<Notice>();
  let isUsable = false;
  promisify(execFile)(TOOL, ['--version'], { env, timeout: 2000 }).then(
    ({ stdout }) => (isUsable = waitsForClicks(stdout)),
    () => {},
  );

  const makeNotifySendToast = (options: NoticeOptions): Notice => {
    const events = createEvents<'click' | 'close'>();
    let state: { kind: 'unshown' } | { kind: 'running'; tool: ChildProcess } | { kind: 'closed' } = {
      kind: 'unshown',
    };
    const settle = (wasClicked: boolean) => {
      if (state.kind === 'closed') return;
      state = { kind: 'closed' };
      open.delete(toast);
      if (wasClicked) events.tell('click');
      events.tell('close');
    };
    const toast: Notice = {
      on: events.on,
      once: events.once,
      show() {
        if (state.kind !== 'unshown') return;
        const tool = spawn(TOOL, toolArgumentsOf(options, deps), {
          env,
          stdio: ['ignore', 'pipe', 'ignore'],
        });
        state = { kind: 'running', tool };
        let output = '';
        tool.on('error', (error) => {
          reportDesktopEdgeFailure('os-notifications', 'toast', error);
          settle(false);
        });
        tool.on('close', () => settle(output.split('\n').includes(CLICK)));
        tool.stdout.on('data', (chunk: Buffer) => (output += chunk.toString()));
        const [oldest] = open.add(toast);
        if (!oldest || open.size <= OPEN_TOAST_LIMIT) return;
        open.delete(oldest);
        oldest.close();
      },
      close() {
        if (state.kind === 'running') state.tool.kill('SIGINT');
      },
    };
    return toast;
  };

  return {
    isSupported: fallback.isSupported,
    make: (options) =>
      isUsable ? makeNotifySendToast(options) : fallback.make({ ...options, clickLabel: deps.openLabel() }),
  };
}

/** From 0.8 on the tool tells of a click, and takes its notice back when it is interrupted. */
function waitsForClicks(versionText: string): boolean {
  const [, major = 0, minor = 0] = /(\d+)\.(\d+)/.exec(versionText)?.map(Number) ?? [];
  return major > 0 || minor >= 8;
}

function toolArgumentsOf(
  { title, body, silent, urgency }: NoticeOptions,
  { appName, desktopEntry, icon, pid, openLabel }: NotificationFactoryDeps,
): string[] {
  return [
    `--app-name=${appName}`,
    ...(icon ? [`--icon=${icon}`] : []),
    `--urgency=${urgency}`,
    `--action=${CLICK}=${openLabel()}`,
    `--hint=boolean:suppress-sound:${silent}`,
    `--hint=int:sender-pid:${pid}`,
    ...(desktopEntry ? [`--hint=string:desktop-entry:${desktopEntry}`] : []),
    // A Bot may be called "--help".
    '--',
    title,
    // The tool expands backslash escapes in the body, so "\074" would come out as markup.
    body.replaceAll('\\', '\\\\').replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;'),
  ];
}
