/** The list of all emoji takes the page a tenth of a second to compile, so ordinary text has to do without it. */
const canBeEmoji = (text: string) => text.length <= 64 && /^[\s\p{Emoji}\p{Emoji_Component}]+$/v.test(text);

/** Up to three emoji alone are drawn large, without a bubble. */
export const isStandaloneEmoji = (text: string): boolean =>
  canBeEmoji(text) && /^\s*(?:\p{RGI_Emoji}\s*){1,3}$/v.test(text);
