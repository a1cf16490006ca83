// Stands in for the native helper. It answers with the call's `reply`, ends with its `exitCode`, or echoes it.
import { createInterface } from 'node:readline';

const apps = [
  { index: 0, pid: 10, name: 'Paint', bundle_id: 'com.example.paint' },
  { index: 1, pid: 11, name: 'Bank', bundle_id: 'com.example.bank' },
  { index: 2, pid: 12, name: 'Terminal', bundle_id: 'com.apple.Terminal' },
];

for await (const line of createInterface(process.stdin)) {
  const { id, params } = JSON.parse(line);
  if (id === undefined) continue;
  const { reply, exitCode } = params.arguments;
  if (exitCode) process.exit(exitCode);
  const result =
    params.name === 'computer_list_apps' ? { structuredContent: { apps } } : { heard: params.arguments };
  process.stdout.write(`no JSON\n${JSON.stringify({ id, ...(reply ?? { result }) })}\n`);
}
