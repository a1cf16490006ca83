import { parseArgs } from 'node:util';
import { startLocalCloud } from './startLocalCloud.ts';

const { values } = parseArgs({ options: { state: { type: 'string' }, attached: { type: 'boolean' } } });
const cloud = await startLocalCloud({
  stateFolder: values.state,
  newAccounts: { bots: 'everyday' },
  unserved: (call) => console.error(`The local cloud doesn't serve ${call} yet.`),
  // One to a line, after the first.
  ...(values.attached && { takeLink: (link: string) => console.log(link) }),
});

// Whoever started this process waits for the line.
console.log(JSON.stringify(cloud.addresses));

const stop = () => void cloud.stop().then(() => process.exit());
process.once('SIGINT', stop);
process.once('SIGTERM', stop);
// The starter holds the other end of the input, which closes however the starter ends.
if (values.attached) process.stdin.resume().once('end', stop);
