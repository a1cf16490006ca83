/** A list in which each member stands once. A new one comes last. */
export function withMember(members: Iterable<string>, member: string, isMember: boolean): string[] {
  return isMember ? [...new Set(members).add(member)] : [...members].filter((other) => other !== member);
}
