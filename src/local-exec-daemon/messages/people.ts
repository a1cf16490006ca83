import type { MacMessagesHelperClient } from '../../foundation/mac-helper/messagesClient.ts';

const MAX_RESOLVED_HANDLES = 200;

/** Adds who the handles belong to. Without access to Contacts, the result is still worth having. */
export async function withPeople(
  helper: MacMessagesHelperClient,
  result: object,
  named: readonly (string | undefined)[],
): Promise<object> {
  const handles = [...new Set(named.flatMap((handle) => handle || []))].slice(0, MAX_RESOLVED_HANDLES);
  const people = handles.length > 0 ? await helper.resolveHandles(handles).catch(() => []) : [];
  return people.length > 0 ? { ...result, people } : result;
}
