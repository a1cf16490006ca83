import { withoutProxyPasswords } from '../../foundation/network/proxyVariables.ts';

/**
 * The host's environment may hold anything: a proxy's password, the user's keys, our own switches. A child gets
 * what it needs of that, since the browser writes all of its own into each crash dump.
 */
type Environment = NodeJS.ProcessEnv;

const anyOf = (names: string) => new RegExp(`^(?:${names.trim().split(/\s+/).join('|')})$`, 'i');

const SESSION = anyOf(`
  PATH HOME USER LOGNAME TMPDIR TZ TZDIR LANG LANGUAGE LC_.+ LOCALE_ARCHIVE LD_LIBRARY_PATH
  XDG_.+ DBUS_.+ DESKTOP_SESSION GSETTINGS_.+ GIO_.+ DCONF_PROFILE`);

/** Display, graphics, fonts, input methods, assistive programs and sound. */
const DESKTOP = anyOf(`
  DISPLAY XAUTHORITY WAYLAND_DISPLAY DESKTOP_STARTUP_ID XCURSOR_.+ GDK_.+ GTK\\d?_.+ QT_.+ KDE_.+ GNOME_.+
  LIBGL_.+ LIBVA_.+ MESA_.+ VK_.+ VDPAU_.+ DRI_PRIME __GLX?_.+ __EGL_.+ __NV_.+ FONTCONFIG_.+
  XMODIFIERS XCOMPOSEFILE XKB_.+ IBUS_.+ FCITX_.+ ACCESSIBILITY_ENABLED AT_SPI_.+ PULSE_.+ PIPEWIRE_.+ ALSA_.+
  CHROME_DEVEL_SANDBOX`);

const NETWORK = anyOf('(?:HTTPS?|ALL|NO)_PROXY SSL_CERT_.+ OPENSSL_.+ NODE_EXTRA_CA_CERTS NODE_USE_.+');

const OURS = anyOf('TAMB_.+ MIVREN_.+ NODE_PATH NODE_COMPILE_CACHE');

const SECRET = /_(?:TOKEN|KEY)$/i;

const keep = (env: Environment, isKept: (name: string) => boolean): Environment =>
  Object.fromEntries(Object.entries(env).filter(([name]) => isKept(name)));

const only = (env: Environment, ...kinds: RegExp[]) =>
  keep(env, (name) => kinds.some((kind) => kind.test(name)));

/** Unless told otherwise, the browser puts its dumps beside those of the user's own browser. */
export const browserEnvironment = (env: Environment, profileFolder: string): Environment => ({
  ...only(env, SESSION, DESKTOP),
  BREAKPAD_DUMP_LOCATION: `${profileFolder}/Crash Reports`,
});

/** A command that the user has allowed can read it. So passwords and tokens come in a service's first message. */
export const serviceEnvironment = (env: Environment): Environment =>
  withoutProxyPasswords(keep(only(env, SESSION, NETWORK, OURS), (name) => !SECRET.test(name)));

/** The user's own programs get all that is the user's. */
export const usersEnvironment = (env: Environment): Environment => keep(env, (name) => !OURS.test(name));
