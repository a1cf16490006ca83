/** For members of the contract that the runtime doesn't serve yet: a call must fail, not look done. */
export class NotServedYetError extends Error {
  override name = 'NotServedYetError';
}

export function later(member: string): never {
  throw new NotServedYetError(`The desktop runtime doesn’t serve ${member} yet`);
}
