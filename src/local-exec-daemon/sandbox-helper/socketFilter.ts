interface Architecture {
  auditNumber: number;
  socket: number;
  socketpair: number;
}

const ARCHITECTURES: Partial<Record<string, Architecture>> = {
  x64: { auditNumber: 0xc000003e, socket: 41, socketpair: 53 },
  arm64: { auditNumber: 0xc00000b7, socket: 198, socketpair: 199 },
};
const IO_URING_SETUP = 425;
const X32_CALLS = 0x40000000;
const FAMILY = { inet: 2, inet6: 10, netlink: 16 };
const TYPE = { mask: 0xf, stream: 1, sequencedPacket: 5 };

/** Offsets in the kernel's record of a system call. */
const FIELD = { call: 0, architecture: 4, firstArgument: 16, secondArgument: 24 };
const OPERATION = { load: 0x20, and: 0x54, ifEqual: 0x15, ifAtLeast: 0x35, answer: 0x06 };
const ANSWER = { allow: 0x7fff0000, notPermitted: 0x00050001 };

type Label = 'socket' | 'socketpair' | 'allow' | 'refuse';
type Instruction = { operation: number; value: number; label?: Label; yes?: Label; no?: Label };

/**
 * A seccomp program that refuses Unix sockets. Mounts don't keep a command from one: a read-only socket can still be
 * connected to, an abstract one has no path, and behind the session bus or a container daemon lies the whole
 * computer. Connected pairs stay allowed, since they lead nowhere else.
 */
export function socketFilter(architectureName: string): Buffer {
  const architecture = ARCHITECTURES[architectureName];
  if (!architecture) throw new Error(`The sandbox doesn't know this processor: ${architectureName}`);
  const { load, and, ifEqual, ifAtLeast, answer } = OPERATION;
  return assemble([
    { operation: load, value: FIELD.architecture },
    { operation: ifEqual, value: architecture.auditNumber, no: 'refuse' },
    { operation: load, value: FIELD.call },
    { operation: ifAtLeast, value: X32_CALLS, yes: 'refuse' },
    // An io_uring opens sockets without the system call.
    { operation: ifEqual, value: IO_URING_SETUP, yes: 'refuse' },
    { operation: ifEqual, value: architecture.socket, yes: 'socket' },
    { operation: ifEqual, value: architecture.socketpair, yes: 'socketpair', no: 'allow' },

    { label: 'socket', operation: load, value: FIELD.firstArgument },
    { operation: ifEqual, value: FAMILY.inet, yes: 'allow' },
    { operation: ifEqual, value: FAMILY.inet6, yes: 'allow' },
    { operation: ifEqual, value: FAMILY.netlink, yes: 'allow', no: 'refuse' },

    // Half of a datagram pair can send to any address.
    { label: 'socketpair', operation: load, value: FIELD.secondArgument },
    { operation: and, value: TYPE.mask },
    { operation: ifEqual, value: TYPE.stream, yes: 'allow' },
    { operation: ifEqual, value: TYPE.sequencedPacket, yes: 'allow', no: 'refuse' },

    { label: 'allow', operation: answer, value: ANSWER.allow },
    { label: 'refuse', operation: answer, value: ANSWER.notPermitted },
  ]);
}

function assemble(program: Instruction[]): Buffer {
  return Buffer.concat(
    program.map(({ operation, value, yes, no }, index) => {
      const distanceTo = (target?: Label) =>
        target ? program.findIndex(({ label }) => label === target) - index - 1 : 0;
      const bytes = Buffer.alloc(8);
      bytes.writeUInt16LE(operation, 0);
      bytes.writeUInt8(distanceTo(yes), 2);
      bytes.writeUInt8(distanceTo(no), 3);
      bytes.writeUInt32LE(value, 4);
      return bytes;
    }),
  );
}
