import type { SocialPost, SocialProfile, SocialView } from '../../card-formats/zell/zell.ts';
import { HOUR_MS } from '../../foundation/timing/durations.ts';
import type { Scene, Shown } from './showcase.ts';

/** A profile. The variants are `post`, `follow`, `draft`, `reply`, `chat`, `sent`, `discarded` and `odd`. */
export function zellShowcase({ picture, nowMs, variant }: Scene): Shown<'zell'> {
  const person = (username: string, name: string, bio: string): SocialProfile => ({
    username,
    name,
    bio,
    avatarUrl: picture('avatar', username),
    following: false,
  });
  const friends = () => ({
    users: ['Rhys', 'Mira'].map((name) => ({ name, avatarUrl: picture('avatar', name) })),
    total: 14,
  });
  const nia = (): SocialProfile => ({
    ...person(
      'niawalks',
      'Nia Bevan',
      'Walking the whole coast, one Sunday at a time. Maps, tides and where to find cake.',
    ),
    verified: 'individual',
    location: 'Pembrokeshire',
    joinedAtMs: Date.UTC(2019, 3, 12),
    followingCount: 312,
    followersCount: 48_260,
    followedBy: friends(),
  });
  const photos = (...seeds: string[]) =>
    seeds.map((seed) => ({ url: picture('landscape', seed), alt: seed }));
  const post = (): SocialPost => ({
    id: '1042',
    author: nia(),
    text: 'Tenby to Manorbier this morning with @tomtides. The route is at https://paths.example.test/coast',
    links: [{ url: 'https://paths.example.test/coast', label: 'paths.example.test/coast' }],
    createdAtMs: nowMs - 3 * HOUR_MS,
  });
  const tom = () =>
    person('tomtides', 'Tom Pryce', 'Lifeboat crew. I post the tides so you don’t have to swim.');
  const own = (text: string) => ({ author: { username: 'ada', name: 'Ada', self: true }, text });
  const draft = () => ({
    type: 'post' as const,
    ...own('Seven miles, two climbs and one very good slice of cake. Same time next week?'),
    media: photos('Giltar Point', 'Skrinkle', 'Lydstep Haven'),
  });
  const shown = (lead: string, line: string, zell: SocialView): Shown<'zell'> => ({
    lead,
    line,
    card: { kind: 'zell', v: 1, zell },
  });

  switch (variant) {
    case 'post':
      return shown('She posted this today:', post().text, {
        view: 'post',
        post: {
          ...post(),
          media: photos('Skrinkle', 'Penally'),
          quoted: { id: '1040', author: tom(), text: 'Low water at 9:40 tomorrow.' },
          metrics: { replies: 38, reposts: 112, likes: 1840, views: 52_300 },
          liked: true,
        },
      });
    case 'follow': {
      const { following: _, ...unconnected } = { ...tom(), viewerZellConnected: false };
      const tea = person('fernhill', 'Fernhill Tea Rooms', 'Scones from nine. Dogs welcome.');
      const birds = person('skomerbirds', 'Elin Rees', 'Counting puffins since 2011.');
      return shown('You might like these:', 'Nia Bevan, Tom Pryce, Fernhill Tea Rooms, Elin Rees', {
        view: 'who_to_follow',
        users: [nia(), unconnected, { ...tea, verified: 'business', following: true }, birds],
      });
    }
    case 'draft':
      return shown('Here is a draft. Nothing goes out until you say so.', draft().text, {
        view: 'draft',
        state: 'draft',
        draft: draft(),
      });
    case 'sent':
    case 'discarded':
      return shown('Done.', draft().text, {
        view: 'draft',
        state: variant,
        draft: draft(),
        sentPostId: '1043',
      });
    case 'reply':
      return shown('How about this?', 'A reply to Nia', {
        view: 'draft',
        state: 'draft',
        draft: { type: 'reply', ...own('Lovely! Was the path at Skrinkle open again?'), replyTo: post() },
      });
    case 'chat':
      return shown('How about this?', 'A message to Tom', {
        view: 'draft',
        state: 'draft',
        draft: {
          type: 'chat',
          ...own('Is Sunday safe for the island?'),
          to: { name: 'Tom Pryce', username: 'tomtides' },
        },
      });
    case 'odd': {
      const author = {
        username: 'w'.repeat(30),
        name: 'W'.repeat(100),
        avatarUrl: 'https://gone.example.test/a.png',
      };
      const linkPreview = {
        url: 'https://paths.example.test/coast',
        domain: 'paths.example.test',
        title: 'T'.repeat(80),
      };
      return shown('Long names, no photo:', 'A very long post', {
        view: 'post',
        post: { id: '1', author, text: 'word '.repeat(5000), linkPreview, metrics: { views: 9e12 } },
      });
    }
    default:
      return shown('That is [Nia](https://zell.example/niawalks):', 'Nia Bevan on Zell', {
        view: 'profile',
        user: { ...nia(), bannerUrl: picture('landscape', 'coast') },
      });
  }
}
