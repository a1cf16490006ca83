import type { VncClientUi, VncState } from '../../../contracts/bridges/vncClient.ts';
import { Session } from './session.ts';

/** Runs in the screen's page. It is served as it is, without its types, so it imports only its neighbours. */

const RECONNECT_DELAY_MS = 1500;

const canvas = document.querySelector('canvas')!;
const clipboard = document.querySelector('textarea')!;
const settings = new Map<string, unknown>([
  ['path', 'websockify'],
  ['reconnect', true],
  ...new URLSearchParams(location.search),
]);
let session: Session | null = null;
let retry: ReturnType<typeof setTimeout> | undefined;

function show(state: VncState): void {
  ui.isConnected = state === 'connected';
  document.documentElement.className = state === 'disconnected' ? '' : `vnc-${state}`;
  document.querySelector('[role=status]')!.textContent = state;
}

function lose(): void {
  session = null;
  show('disconnected');
  if (!ui.mayReconnect || !ui.readSetting('reconnect')) return;
  show('reconnecting');
  retry = setTimeout(() => ui.connect(), RECONNECT_DELAY_MS);
}

export const ui: VncClientUi = {
  isConnected: false,
  mayReconnect: false,
  get session() {
    return session;
  },
  readSetting: (name) => settings.get(name),
  forceSetting: (name, value) => void settings.set(name, value),
  connect() {
    clearTimeout(retry);
    session?.abandon();
    show('connecting');
    session = new Session({
      address: new URL(String(ui.readSetting('path')), location.href),
      canvas,
      onConnected() {
        ui.mayReconnect = true;
        show('connected');
      },
      onClipboard: (text) => (clipboard.value = text),
      onClosed: lose,
    });
  },
};

/** The picture keeps its proportions, in the middle of the canvas's box. */
function sendPointer({ clientX, clientY, buttons }: PointerEvent): void {
  const { width, height } = canvas;
  const scale = Math.min(innerWidth / width, innerHeight / height);
  const x = (clientX - innerWidth / 2) / scale + width / 2;
  const y = (clientY - innerHeight / 2) / scale + height / 2;
  session?.sendPointer(Math.round(x), Math.round(y), buttons);
}

function sendKey(event: KeyboardEvent): void {
  event.preventDefault();
  session?.sendKey(event.key, event.type === 'keydown');
}

for (const kind of ['pointerdown', 'pointermove', 'pointerup'] as const)
  canvas.addEventListener(kind, sendPointer);
for (const kind of ['keydown', 'keyup'] as const) canvas.addEventListener(kind, sendKey);
clipboard.addEventListener('change', () => session?.paste(clipboard.value));
ui.connect();
