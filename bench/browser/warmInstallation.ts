import { setTimeout as sleep } from 'node:timers/promises';
import { type Installation, installApp, type InstallOptions } from '../../e2e/harness/installation.ts';

/** So long after its start the app has written its compiled code down. */
const CODE_IS_KEPT_MS = 12_000;

/** The app as people find it on any day but the first: signed in if asked, and with the code of earlier starts. */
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
