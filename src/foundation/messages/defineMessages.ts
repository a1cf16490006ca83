declare const isMessageId: unique symbol;
/** Stands for a text in every language. */
export type MessageId = string & { readonly [isMessageId]: true };

/** English in ICU syntax. A context keeps apart texts that are the same only in English. */
export type MessageSource = string | { text: string; context: string };

/**
 * Names the texts of a folder, in its `messages.ts`. The build replaces the texts with ids: a page gets the texts with
 * that file, and the host from its catalog. In a script that runs without a build, the text itself is the id.
 */
export function defineMessages<K extends string>(
  sources: Record<K, MessageSource>,
): Readonly<Record<K, MessageId>> {
  const textOf = (source: MessageSource) => (typeof source === 'string' ? source : source.text);
  const names = Object.keys(sources) as K[];
  return Object.fromEntries(names.map((name) => [name, textOf(sources[name])])) as Record<K, MessageId>;
}
