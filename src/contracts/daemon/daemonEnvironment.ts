import { withoutProxyPasswords } from '../../foundation/network/proxyVariables.ts';
import type { Variables } from '../../foundation/network/standardProxy.ts';

const OURS = /^(TAMB|MIVREN)_/i;

/** None of these is secret. */
const READ_BY_DAEMON = new RegExp(
  `^TAMB_(?:${[
    'DATA_ROOT',
    'LOCAL_EXEC_.+',
    'SENTRY_(?:ENVIRONMENT|RELEASE)',
    'ISOLATED_DEPLOYMENT',
    'PACKAGED',
    'LAB',
    'CLIENT_APP_VERSION',
    'BOX_OWNER_NAMESPACE',
    'MAC_MAIL_TRANSPORT',
    'SIDECAR_APP',
  ].join('|')})$`,
);

/**
 * A command can read the environment that the daemon was started with, whatever is deleted from it later. So it holds
 * no token of ours and no proxy's password; the proxies come with the handoff.
 */
export const daemonEnvironment = (env: Variables): Record<string, string> =>
  Object.fromEntries(
    Object.entries(withoutProxyPasswords(env)).filter(
      ([name]) => !OURS.test(name) || READ_BY_DAEMON.test(name),
    ),
  );
