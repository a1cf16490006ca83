import { COMMAND_ID_VARIABLE } from '../../exec/processTree.ts';
import { terminalFromDump } from '../captureState.ts';
import { readDumpBetween, STATE_MARKER } from '../stateDump.ts';
import type { ShellDialect, ShellRun, TerminalExecutor } from '../terminal.ts';
import { getPowerShellExecutable } from '../userShell.ts';
import { commandBlock, quotePowerShellLiteral as quoted } from './commandBlock.ts';
import { type PowerShellRunTimings, recordPowerShellPhaseTimings } from './phaseTimings.ts';

const MARKERS = { start: '__MIVREN_POWERSHELL_STATE_START__', end: '__MIVREN_POWERSHELL_STATE_END__' };
const TIMINGS_MARKER = '__MIVREN_TIMINGS__';
const FLAGS = ['-NoLogo', '-NonInteractive', '-OutputFormat', 'Text'];
const NOW = '[DateTimeOffset]::UtcNow.ToUnixTimeMilliseconds()';

/** Leaves the dump's lines in `$__mivrenDump`: the folder, then a line for each variable. All is base64. */
const DUMP = `$__mivrenEncode = { [Convert]::ToBase64String([Text.Encoding]::UTF8.GetBytes([string]$args[0])) }
$__mivrenDump = @('${MARKERS.start}', (& $__mivrenEncode (Get-Location -PSProvider FileSystem).ProviderPath))
$__mivrenDump += [Environment]::GetEnvironmentVariables().GetEnumerator() | ForEach-Object { (& $__mivrenEncode $_.Key) + ' ' + (& $__mivrenEncode $_.Value) }
$__mivrenDump += '${MARKERS.end}'`;

const decoded = (base64: string) => Buffer.from(base64, 'base64').toString();
const encodedCommand = (script: string) => [
  '-EncodedCommand',
  Buffer.from(script, 'utf16le').toString('base64'),
];

/** The script comes as base64, which no code page can damage. */
const READ_SCRIPT =
  '. ([ScriptBlock]::Create([Text.Encoding]::UTF8.GetString([Convert]::FromBase64String([Console]::In.ReadToEnd()))))';

function scriptOf({ command, commandId, cwd, state, inheritedNames, dump }: ShellRun): string {
  const set = (name: string, value: string) =>
    `[Environment]::SetEnvironmentVariable(${quoted(name)}, ${quoted(value)})`;
  const variables = state
    .split('\n')
    .filter(Boolean)
    .map((line) => line.split(' ').map(decoded));
  const lines = [
    '. {',
    `$__mivrenStartedAt = ${NOW}`,
    "$ProgressPreference = 'SilentlyContinue'",
    '[Console]::OutputEncoding = $OutputEncoding = [Text.UTF8Encoding]::new($false)',
    ...(state === '' ? [] : inheritedNames.map((name) => set(name, ''))),
    ...variables.map(([name = '', value = '']) => set(name, value)),
    set(COMMAND_ID_VARIABLE, commandId),
    `Set-Location -LiteralPath ${quoted(cwd)} -ErrorAction Stop`,
    `$__mivrenRestoredAt = ${NOW}`,
    commandBlock(command),
    '$global:LASTEXITCODE = 0; $Error.Clear()',
    // Formatted now: tables that are still buffered at the exit would be lost.
    'try { . $__mivrenCommand | Out-Default } catch { [Console]::Error.WriteLine($_.ToString()) }',
    '$__mivrenStatus = if ($LASTEXITCODE) { $LASTEXITCODE } elseif ($Error.Count) { 1 } else { 0 }',
    ...(dump.kind === 'file'
      ? [
          `$__mivrenTimings = '${TIMINGS_MARKER}', $PSVersionTable.PSVersion.Major, $__mivrenStartedAt, $__mivrenRestoredAt, ${NOW} -join ' '`,
          DUMP,
          `[IO.File]::WriteAllText(${quoted(dump.path)}, (($__mivrenDump + $__mivrenTimings) -join "\`n"))`,
        ]
      : []),
    'exit $__mivrenStatus',
    '}',
  ];
  return lines.join('\n');
}

function scriptTimingsOf(dump: string): PowerShellRunTimings['script'] {
  const found = new RegExp(`${TIMINGS_MARKER} (\\d+) (\\d+) (\\d+) (\\d+)`).exec(dump);
  if (!found) return undefined;
  const [majorVersion = 0, startedAt = 0, restoredAt = 0, commandDoneAt = 0] = found.slice(1).map(Number);
  return { majorVersion, startedAt, restoredAt, commandDoneAt };
}

export const powerShellDialect = (program: string): ShellDialect => ({
  program,
  args: ['-NoProfile', ...FLAGS, '-Command', READ_SCRIPT],
  dumpsToFile: true,
  script: (run) => Buffer.from(scriptOf(run)).toString('base64'),
  readDump(text) {
    const dump = readDumpBetween(text, MARKERS);
    return dump && { ...dump, cwd: decoded(dump.cwd) };
  },
  afterRun: (context, { dump, ...moments }) =>
    recordPowerShellPhaseTimings(context, {
      ...moments,
      executable: program,
      perLineStateDump: false,
      script: scriptTimingsOf(dump),
    }),
});

/** Runs the user's profile once, and keeps the variables that it sets. */
export function initPowerShellState(): Promise<TerminalExecutor> {
  const script = `${DUMP}\n[Console]::Out.Write((@('${STATE_MARKER}') + $__mivrenDump) -join "\`n")`;
  const dialect = powerShellDialect(getPowerShellExecutable());
  return terminalFromDump(
    { shellName: 'powershell', dialect, args: [...FLAGS, ...encodedCommand(script)] },
    {},
    {},
  );
}
