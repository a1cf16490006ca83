import { VNC_MODULES, type VncClientUi, type VncSession } from '../../../contracts/bridges/vncClient.ts';

/** Parameters that let a connection resume an older one. A recording needs one that starts afresh. */
const RESUME_HINTS = ['resume', 'resume_token'];

interface MarkedConnect {
  (): void;
  dropsResumeHints?: true;
  socketOpenedWithHints?: VncSession | null;
  keepsSocketOpenedWithHints?: boolean;
}

/** Its source is run in the screen's page, so it uses nothing from outside itself. */
export function prepareClient(
  ui: VncClientUi | undefined,
  hints: readonly string[],
  mayKeep: boolean,
): boolean {
  if (!ui || [ui.readSetting, ui.forceSetting, ui.connect].some((one) => typeof one !== 'function'))
    return false;
  const withoutHints = (path: string) => {
    const [base, ...query] = path.split('?');
    const kept = query
      .join('?')
      .split('&')
      .filter((pair) => pair !== '' && !hints.includes(pair.split('=')[0]!));
    return kept.length > 0 ? `${base}?${kept.join('&')}` : base!;
  };
  const dropHints = () => {
    const path = ui.readSetting('path');
    if (typeof path === 'string') ui.forceSetting('path', withoutHints(path));
  };
  const before: MarkedConnect = ui.connect;
  if (!before.dropsResumeHints) {
    const path = ui.readSetting('path');
    const hadHints = typeof path === 'string' && withoutHints(path) !== path;
    const connect = () => {
      dropHints();
      before.call(ui);
    };
    ui.connect = Object.assign(connect, {
      dropsResumeHints: true,
      socketOpenedWithHints: hadHints ? ui.session : null,
      keepsSocketOpenedWithHints: mayKeep && ui.isConnected,
    });
  }
  dropHints();
  const marks: MarkedConnect = ui.connect;
  return (
    !ui.session || ui.session !== marks.socketOpenedWithHints || marks.keepsSocketOpenedWithHints === true
  );
}

const IMPORT_UI = `import(new URL('${VNC_MODULES.ui}', location.href).href)`;

/** The script's value is true when the page is ready for a recording. */
export const teachRecordingInjectedScript = (mayKeepSocket: boolean): string =>
  `${IMPORT_UI}.then(
    ({ ui }) => (${prepareClient.toString()})(ui, ${JSON.stringify(RESUME_HINTS)}, ${mayKeepSocket}), () => false)`;

export const RECONNECT_SCRIPT = `${IMPORT_UI}.then(({ ui }) => void ui.connect())`;
