import {
  type Checked,
  rpcNullable,
  rpcObject,
  rpcRecord,
  rpcString,
} from '../../foundation/validate/rpcValidator.ts';

/** The first message that a new daemon gets, and the only one. */
export const localExecDaemonHandoff = rpcObject({
  /** Opens its files. Null where no key can be kept; they then lie open. */
  key: rpcNullable(rpcString()),
  computerId: rpcString(),
  /** The variables that name a proxy. In the daemon's environment they lack their passwords. */
  proxies: rpcRecord(rpcString()),
});
export type LocalExecDaemonHandoff = Checked<typeof localExecDaemonHandoff>;

/** Holds the number of the account generation that a daemon was started for. */
export const ACCOUNT_GENERATION_SETTING = 'TAMB_LOCAL_EXEC_GENERATION';

/** Where the state files are, and where the settings and the user's consents are. */
export const STATE_FOLDER_SETTING = 'TAMB_DATA_ROOT';
export const USER_DATA_SETTING = 'TAMB_LOCAL_EXEC_USER_DATA';
export const PROXY_FINGERPRINT_SETTING = 'TAMB_LOCAL_EXEC_PROXY_FINGERPRINT';
/** The version of the app that has started the daemon. */
export const APP_VERSION_SETTING = 'TAMB_LOCAL_EXEC_APP_VERSION';

/**
 * Such as "/opt/orvo-bot/node /opt/orvo-bot/host/local-exec-daemon.js". An editor that has the file open doesn't match.
 */
const DAEMON_COMMAND = /(?:^"?|[/\\])node(?:\.exe)?"? .*[/\\]local-exec-daemon(?:\.js|[/\\]main\.ts)"?$/;

export const isLocalExecDaemonCommand = (commandLine: string): boolean => DAEMON_COMMAND.test(commandLine);
