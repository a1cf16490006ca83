// The only file here that an older Node ever runs: it installs what the lock file lists, our own Node
// among it, and hands over to the script named on the command line.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, statfsSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';

const root = join(import.meta.dirname ?? new URL('.', import.meta.url).pathname, '..');
const [script, ...args] = process.argv.slice(2);
const modules = join(root, 'node_modules');
const node = join(modules, 'node/bin/node');
const stampFile = join(modules, '.installed');

if (Number(process.versions.node.split('.')[0]) < 20)
  stop(
    `Node.js ${process.versions.node} is too old to begin with. Install version 20 or later, then try again.`,
  );

const lock = readFileSync(join(root, 'package-lock.json'));
const stamp = createHash('sha256').update(lock).digest('hex');
if (!existsSync(node) || !existsSync(stampFile) || readFileSync(stampFile, 'utf8') !== stamp) install();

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

function install() {
  console.log('Installing packages…');
  const version = JSON.parse(lock.toString()).packages['node_modules/node'].version;
  const npm = process.env.npm_execpath;
  if (!npm) stop('Start this through npm, for instance with: npm start');
  // npm chooses native packages for the Node that runs it, so it has to run on the app's own.
  const run = spawnSync(
    process.execPath,
    [
      npm,
      'exec',
      '--yes',
      `--package=node@${version}`,
      '--',
      'node',
      npm,
      'ci',
      '--no-audit',
      '--no-fund',
      '--loglevel=error',
    ],
    { cwd: root, encoding: 'utf8', stdio: ['inherit', 'inherit', 'pipe'], maxBuffer: 64 * 1024 * 1024 },
  );
  if (run.status !== 0) stop(installProblem(run.stderr ?? ''));
  try {
    writeFileSync(stampFile, stamp);
  } catch (error) {
    stop(installProblem(String(error)));
  }
}

/** @param {string} output */
function installProblem(output) {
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
