import { openParentPort } from '../../../../foundation/ports/parentPort.ts';
import { createPortPair } from '../../../../foundation/ports/port.ts';

/** Sends back all that arrives on its ports; a number ends it with that code. */
const parent = openParentPort();
parent?.onValue((greeting, ports) => {
  console.log(greeting);
  for (const port of ports) {
    port.onValue((value, given) => {
      if (typeof value === 'number') {
        port.post('last words');
        process.exit(value);
      }
      const [kept, returned] = createPortPair();
      kept.post('from a port of my own');
      port.post(value, [returned, ...given]);
    });
    port.start();
  }
});
parent?.start();
