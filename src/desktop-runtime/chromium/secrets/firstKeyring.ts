import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import { type BusObject, openBus } from '../desktop-services/bus.ts';

const service = 'org.freedesktop.secrets';
const KEYRINGS: BusObject = {
  service,
  path: '/org/freedesktop/secrets',
  interface: 'org.freedesktop.Secret.Service',
};
const NONE = '/';

/** Time to think of a password and type it twice. Meanwhile, only a sign-in may have to wait to be stored. */
const choosing = createDeadlinePolicy({ name: 'tamb-first-keyring', timeoutMs: 120_000 });

/**
 * The library that keeps the app's key can't store it on a desktop that has no keyring yet, as where nobody types a
 * password to log in. The service then asks the user for the password of a new one. Answers whether there is one now.
 */
export async function makeFirstKeyring(env: NodeJS.ProcessEnv): Promise<boolean> {
  const bus = await openBus('session', env);
  try {
    if ((await bus.ask(KEYRINGS, 'ReadAlias', 's', 'default')) !== NONE) return false;
    const properties = [['org.freedesktop.Secret.Collection.Label', ['s', 'Default keyring']]];
    const [collection, path] = await bus.ask<[string, string]>(
      KEYRINGS,
      'CreateCollection',
      'a{sv}s',
      properties,
      'default',
    );
    if (collection !== NONE) return true;
    const question: BusObject = { service, path, interface: 'org.freedesktop.Secret.Prompt' };
    return await choosing.run(async () => {
      const answer = Promise.withResolvers<boolean>();
      bus.onSignal(question, 'Completed', (isDismissed: boolean) => answer.resolve(!isDismissed));
      await bus.ask(question, 'Prompt', 's', '');
      return answer.promise;
    });
  } catch {
    // Without a service, or an answer, there is no keyring either.
    return false;
  } finally {
    bus.close();
  }
}
