import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import type { HostPorts } from '../loopback/hostPorts.ts';

type Settings = { [name: string]: Settings | boolean | number | string | string[] };

/** Without these the profile keeps what people type into forms, and frames without a network still reach hosts. */
const wanted: Settings = {
  credentials_enable_service: false,
  credentials_enable_autosignin: false,
  autofill: { profile_enabled: false, credit_card_enabled: false },
  history: { saving_disabled: true },
  net: { network_prediction_options: 2 },
  // The window manager draws the frame.
  browser: { custom_chrome_frame: false },
  translate: { enabled: false },
  // UDP would bypass the gate.
  webrtc: { ip_handling_policy: 'disable_non_proxied_udp' },
  // Hosts of images get no cookies that follow the user around, and guests keep those of their own.
  profile: { cookie_controls_mode: 1, default_content_setting_values: { legacy_cookie_access: 1 } },
};

/** All requests of pages go through the gate, even those to this computer. Only the runtime's own server is exempt. */
const proxyAt = ({ gate, loopback }: HostPorts): Settings => ({
  mode: 'fixed_servers',
  server: `127.0.0.1:${gate}`,
  bypass_list: `<-loopback>;127.0.0.1:${loopback}`,
});

interface UsersLanguages {
  spelling: string[];
  /** Most wanted first. */
  languages: readonly string[];
}

/** Before each start, since a browser that finds its file damaged begins again with its own defaults. */
export function writeProfilePreferences(
  profileFolder: string,
  ports: HostPorts,
  { spelling, languages }: UsersLanguages,
): void {
  closeSessionFolder(join(profileFolder, 'Default', 'Sessions'));
  const read = languages.join(',');
  writeSettings(join(profileFolder, 'Default', 'Preferences'), {
    ...wanted,
    proxy: proxyAt(ports),
    spellcheck: { dictionaries: spelling },
    // Without its translations, which are a package of their own, the browser takes everybody for an American. If only
    // one of these two settings were new to it, it would stop checking the spelling in all other languages.
    intl: { selected_languages: read, accept_languages: read },
  });
  // The browser's own calls would take the system's proxy, which resolves the names that the browser can't.
  writeSettings(join(profileFolder, 'Local State'), { proxy: { mode: 'direct' } });
}

function writeSettings(file: string, changes: Settings): void {
  const present = readSettings(file);
  const next = merge(present ?? {}, changes);
  const text = JSON.stringify(next);
  if (present && text === JSON.stringify(present)) return;
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 });
  writeFileSync(file, text, { mode: 0o600 });
}

/**
 * The browser keeps the fields of open pages there, to restore them after a crash, and has no switch against that.
 * It gets along without the folder, which it can't make where a file stands.
 */
function closeSessionFolder(path: string): void {
  if (statSync(path, { throwIfNoEntry: false })?.isFile()) return;
  rmSync(path, { recursive: true, force: true });
  mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
  writeFileSync(path, '');
}

function readSettings(file: string): Settings | null {
  try {
    const content: unknown = JSON.parse(readFileSync(file, 'utf8'));
    return isUnknownRecord(content) ? (content as Settings) : null;
  } catch {
    return null;
  }
}

function merge(present: Settings, changes: Settings): Settings {
  const merged = { ...present };
  for (const [name, change] of Object.entries(changes)) {
    const before = merged[name];
    merged[name] = isUnknownRecord(change) ? merge(isUnknownRecord(before) ? before : {}, change) : change;
  }
  return merged;
}
