import { parseArgs } from 'node:util';
import { ignoreOutputErrors } from '../foundation/system/ignoreOutputErrors.ts';
import { becomeCloudOf } from './serving/oneCloud.ts';

const { values } = parseArgs({ options: { state: { type: 'string' }, attached: { type: 'boolean' } } });
// Others may still use this cloud when its starter is gone.
ignoreOutputErrors();
let stop = (): void => process.exit();
let leave = (): void => process.exit();
process.once('SIGINT', () => stop());
process.once('SIGTERM', () => stop());
// The starter holds the other end of the input, which closes however the starter ends.
if (values.attached) process.stdin.resume().once('end', () => leave());

const audience = values.state === undefined ? undefined : await becomeCloudOf(values.state);
if (audience === null) process.exit();
// This takes a second to load, and only the process that becomes the cloud needs it.
const { startLocalCloud } = await import('./startLocalCloud.ts');
const cloud = await startLocalCloud({
  stateFolder: values.state,
  newAccounts: { bots: 'everyday' },
  unserved: (call) => console.error(`The local cloud doesn't serve ${call} yet.`),
  takeLink(link) {
    // Every line after the first is a link.
    if (values.attached) console.log(link);
    audience?.tell(link);
  },
});
stop = () => void cloud.stop().then(() => process.exit());
leave = () => void Promise.resolve(audience?.gone()).then(stop);

// The process that started this one waits for this line.
const addresses = JSON.stringify(cloud.addresses);
console.log(addresses);
audience?.tell(addresses);
