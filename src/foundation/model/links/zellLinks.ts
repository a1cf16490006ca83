import { outsideAddresses } from '../addresses/outsideAddresses.ts';

export const zellProfileUrlOf = (username: string): string =>
  `${outsideAddresses.zell}/${encodeURIComponent(username)}`;

export const zellPostUrlOf = (username: string, postId: string): string =>
  `${zellProfileUrlOf(username)}/posts/${encodeURIComponent(postId)}`;

export const zellFollowUrlOf = (username: string): string => `${zellProfileUrlOf(username)}/follow`;

/** The page on which the user writes a post, begun with a text and a link. */
export const zellComposeUrlOf = (post: { text: string; url: string }): string =>
  `${outsideAddresses.zell}/intent/post?${new URLSearchParams(post)}`;

/** Name of the user whose profile page the link leads to. */
export function zellUsernameOf(link: string): string | undefined {
  const url = URL.parse(link);
  return url?.origin === outsideAddresses.zell ? /^\/@?(\w{1,30})\/?$/.exec(url.pathname)?.[1] : undefined;
}
