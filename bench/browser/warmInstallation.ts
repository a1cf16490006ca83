import { setTimeout as sleep } from 'node:timers/promises';
import { type Installation, installApp, type InstallOptions } from '../../e2e/harness/installation.ts';

/** This long after its start, the app has stored its compiled code. */
const CODE_IS_KEPT_MS = 12_000;

/**
 * The app as people find it on any day but the first: signed in if asked, and with the compiled code of earlier starts.
 */
export async function warmInstallation(
  options: InstallOptions & { signedIn?: boolean },
): Promise<Installation> {
  const installation = await installApp(options);
  const first = await installation.launch();
  await first.settled;
  if (options.signedIn) await installation.signIn(first);
  await sleep(CODE_IS_KEPT_MS);
  await first.quit();
  const second = await installation.launch();
  await second.settled;
  await second.quit();
  return installation;
}
