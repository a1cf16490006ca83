import {
  areDistinct,
  type Checked,
  exactly,
  flag,
  listOf,
  matching,
  oneOf,
  optional,
  type ReadBy,
  readerOf,
  record,
  textUpTo,
  variants,
  where,
  wordsUpTo,
} from '../checks/checks.ts';
import { count, epochMs, shortText, webAddress } from '../checks/commonFields.ts';

const SOCIAL_LIMITS = {
  chars: { name: 100, bio: 500, location: 100, postText: 25_000 },
  whoToFollow: 12,
  followedBy: 3,
  media: 4,
  links: 20,
} as const;
const { chars } = SOCIAL_LIMITS;

// Both go into addresses and into prompts to the Bot.
const username = matching(/^\w{1,30}$/);
const postId = matching(/^\d{1,25}$/);

const name = wordsUpTo(chars.name);
const postText = textUpTo(chars.postText);
const media = optional(
  listOf(record({ url: webAddress, alt: optional(textUpTo(1000)) }), 0, SOCIAL_LIMITS.media),
);

const profile = record({
  username,
  name,
  avatarUrl: optional(webAddress),
  bannerUrl: optional(webAddress),
  verified: optional(oneOf(['individual', 'business', 'government'])),
  affiliation: optional(record({ badgeUrl: webAddress, label: optional(shortText) })),
  bio: optional(textUpTo(chars.bio)),
  location: optional(textUpTo(chars.location)),
  joinedAtMs: optional(epochMs),
  followingCount: optional(count),
  followersCount: optional(count),
  following: optional(flag),
  self: optional(flag),
  viewerZellConnected: optional(flag),
  followedBy: optional(
    record({
      users: listOf(record({ name, avatarUrl: optional(webAddress) }), 1, SOCIAL_LIMITS.followedBy),
      total: optional(count),
    }),
  ),
});
export type SocialProfile = Checked<typeof profile>;

const quotedPostFields = {
  id: postId,
  author: profile,
  text: postText,
  createdAtMs: optional(epochMs),
  media,
  links: optional(listOf(record({ url: webAddress, label: shortText }), 0, SOCIAL_LIMITS.links)),
};

const post = record({
  ...quotedPostFields,
  quoted: optional(record(quotedPostFields)),
  linkPreview: optional(
    record({ url: webAddress, domain: shortText, title: shortText, imageUrl: optional(webAddress) }),
  ),
  metrics: optional(
    record({
      replies: optional(count),
      reposts: optional(count),
      likes: optional(count),
      views: optional(count),
    }),
  ),
  textHidden: optional(flag),
  liked: optional(flag),
  bookmarked: optional(flag),
});
export type SocialPost = Checked<typeof post>;

const draftFields = { author: optional(profile), text: postText, media };
const draft = variants('type', {
  post: record(draftFields),
  reply: record({ ...draftFields, replyTo: post }),
  chat: record({ ...draftFields, to: record({ name, username: optional(username) }) }),
});

const view = variants('view', {
  profile: record({ user: profile }),
  post: record({ post }),
  who_to_follow: record({
    users: where(listOf(profile, 1, SOCIAL_LIMITS.whoToFollow), (users) =>
      areDistinct(users.map((user) => user.username.toLowerCase())),
    ),
  }),
  draft: record({ draft, state: oneOf(['draft', 'sent', 'discarded']), sentPostId: optional(postId) }),
});
export type SocialView = Checked<typeof view>;

export const readZellCard = readerOf({ kind: exactly('zell'), v: exactly(1), zell: view });
export type ZellCard = ReadBy<typeof readZellCard>;
