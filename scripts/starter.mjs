// The only file here that an older Node ever runs: it installs what the lock file lists, our own Node
// among it, and hands over to the script named on the command line.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, rmSync, statfsSync, writeFileSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = fileURLToPath(new URL('..', import.meta.url));
const [script, ...args] = process.argv.slice(2);
const modules = join(root, 'node_modules');
const node = join(modules, 'node/bin/node');
const stampFile = join(modules, '.installed');
const LACKS_LIBRARY = /libatomic\.so/;

if (Number(process.versions.node.split('.')[0]) < 18)
  stop(`Node.js ${process.versions.node} is too old. Install version 18 or later, then try again.`);

// Said only after minutes of installing, it would cost people those.
const { DISPLAY, WAYLAND_DISPLAY, TAMB_DEV_HEADLESS } = process.env;
if (['start', 'dev', 'gallery'].includes(script) && !DISPLAY && !WAYLAND_DISPLAY && TAMB_DEV_HEADLESS !== '1')
  stop('There is no display. Start the app from a desktop session, or on a virtual display with xvfb-run.');

const lock = readFileSync(join(root, 'package-lock.json'));
const stamp = createHash('sha256').update(lock).digest('hex');
if (!isInstalled()) {
  const leave = enterAlone(join(root, 'build/installing'));
  if (!isInstalled()) install();
  leave();
}

const env = {
  ...process.env,
  PATH: [join(modules, 'node/bin'), join(modules, '.bin'), process.env.PATH].join(delimiter),
};
// Ctrl+C reaches the script as well; this process only waits for its end.
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => {});
const run = spawnSync(
  node,
  ['--disable-warning=ExperimentalWarning', join(root, 'scripts', `${script}.ts`), ...args],
  {
    env,
    stdio: 'inherit',
  },
);
process.exit(run.status ?? 1);

function isInstalled() {
  return existsSync(node) && existsSync(stampFile) && readFileSync(stampFile, 'utf8') === stamp;
}

/**
 * Waits while another process is inside: of two installs at once, each would empty the other's folder.
 * @param {string} file
 */
function enterAlone(file) {
  for (;;) {
    try {
      mkdirSync(dirname(file), { recursive: true });
      writeFileSync(file, String(process.pid), { flag: 'wx' });
      break;
    } catch (error) {
      if (error.code !== 'EEXIST') stop(installProblem(String(error)));
      if (isHeld(file)) Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 500);
      else rmSync(file, { force: true });
    }
  }
  const leave = () => {
    process.off('exit', leave);
    rmSync(file, { force: true });
  };
  process.on('exit', leave);
  return leave;
}

/** @param {string} file */
function isHeld(file) {
  try {
    // Its number may not be written yet.
    return process.kill(Number(readFileSync(file, 'utf8')) || process.pid, 0);
  } catch (error) {
    return error.code === 'EPERM';
  }
}

function install() {
  console.log('Installing packages…');
  let run = installPackages();
  if (run.status !== 0 && LACKS_LIBRARY.test(run.stderr) && installLibrary()) run = installPackages();
  if (run.status !== 0) stop(installProblem(run.stderr ?? ''));
  try {
    writeFileSync(stampFile, stamp);
  } catch (error) {
    stop(installProblem(String(error)));
  }
}

function installPackages() {
  const version = JSON.parse(lock.toString()).packages['node_modules/node'].version;
  const npm = process.env.npm_execpath;
  if (!npm) stop('Start this through npm, for instance with: npm start');
  // npm chooses native packages for the Node that runs it, so it has to run on the app's own.
  const onOurNode = ['exec', '--yes', `--package=node@${version}`, '--', 'node', npm];
  return spawnSync(
    process.execPath,
    [npm, ...onOurNode, 'ci', '--no-audit', '--no-fund', '--loglevel=error'],
    { cwd: root, encoding: 'utf8', stdio: ['inherit', 'inherit', 'pipe'], maxBuffer: 64 * 1024 * 1024 },
  );
}

/** The app's Node needs it, and only compilers and some desktops bring it. Answers whether it is there now. */
function installLibrary() {
  if (process.getuid?.() !== 0) return false;
  console.log('Installing libatomic1…');
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  return [['update'], ['install', '-y', 'libatomic1']].every(
    (args) => spawnSync('apt-get', args, { env, stdio: ['ignore', 'ignore', 'inherit'] }).status === 0,
  );
}

/** @param {string} output */
function installProblem(output) {
  if (LACKS_LIBRARY.test(output))
    return 'The system lacks libatomic1. Install it, for instance with: sudo apt-get install -y libatomic1';
  // A full disk shows in many ways, such as a package that arrived in half.
  const { bavail, bsize } = statfsSync(root);
  if (/ENOSPC/.test(output) || bavail * bsize < 100_000_000)
    return `The disk is full. Free about 1 GB for ${modules}, then try again.`;
  if (/ENOTFOUND|EAI_AGAIN|ECONNREFUSED|ETIMEDOUT|ENETUNREACH|ECONNRESET|ERR_SOCKET_TIMEOUT/.test(output))
    return 'The package registry can’t be reached. Check the network or your npm registry setting, then try again.';
  return `The packages could not be installed. npm said:\n${output.trim()}`;
}

/** @param {string} message @returns {never} */
function stop(message) {
  console.error(message);
  process.exit(1);
}
