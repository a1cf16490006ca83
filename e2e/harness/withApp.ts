import { basename } from 'node:path';
import { type App, type AppOptions, createAppLife } from './app.ts';
import { keepEvidence } from './keepEvidence.ts';

/** For a plain script: builds, opens the app, by default signed in to the everyday world, and cleans up after. */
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
    // Whoever only wants to look shouldn't be stopped by these, but told.
    for (const finding of life.takeFindings()) console.warn(finding);
    await life.close();
  }
}
