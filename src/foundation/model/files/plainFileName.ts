/** The name without marks of direction, which can turn a part of it round and hide what kind of file it names. */
export const plainFileName = (name: string): string => name.replaceAll(/\p{Bidi_Control}/gu, '');
