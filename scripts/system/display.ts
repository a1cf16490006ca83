import { once } from 'node:events';
import { connectToDisplay } from '../../src/desktop-runtime/chromium/x11/displaySocket.ts';
import { Problem } from './problem.ts';

/** Throws before anything is built or started for a window that couldn't open. */
export async function ensureDisplay(env = process.env): Promise<void> {
  if (env.TAMB_DEV_HEADLESS === '1' || (env.WAYLAND_DISPLAY && !env.DISPLAY) || (await answers(env))) return;
  const lack = env.DISPLAY ? `The display ${env.DISPLAY} doesn’t answer` : 'There is no display';
  throw new Problem(`${lack}. Start the app from a desktop session, or on a virtual display with xvfb-run.`);
}

async function answers(env: NodeJS.ProcessEnv): Promise<boolean> {
  const socket = connectToDisplay(env);
  if (!socket) return false;
  try {
    await once(socket, 'connect');
    return true;
  } catch {
    return false;
  } finally {
    socket.destroy();
  }
}
