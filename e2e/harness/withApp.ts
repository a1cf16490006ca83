import { basename } from 'node:path';
import { type App, type AppOptions, createAppLife } from './app.ts';
import { keepEvidence } from './keepEvidence.ts';

/**
 * For a plain script: builds and opens the app, by default signed in to the everyday world, and cleans up afterwards.
 */
export async function withApp(
  options: Partial<AppOptions>,
  drive: (app: App) => Promise<void>,
): Promise<void> {
  const life = createAppLife({ world: 'everyday', signedIn: true, ...options });
  try {
    await life.open();
    await drive(life.app);
  } catch (error) {
    console.error(`Picture and log: ${await keepEvidence(basename(process.argv[1] ?? ''), life.evidence())}`);
    throw error;
  } finally {
    // These are printed, but don't stop a script that only wants to look.
    for (const finding of life.takeFindings()) console.warn(finding);
    await life.close();
  }
}
