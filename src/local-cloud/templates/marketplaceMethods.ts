import { BotMarketplaceMethods } from '../../proto/duzaziru/v1/bot_marketplace_pb.js';
import { backendMethods } from '../backend/methods.ts';
import { HOSTILE_ID, sampleTemplates } from './samples.ts';
import { recipeOf } from './templates.ts';

const CATEGORIES = ['Verified', 'Everyday'];

/** Templates that strangers have published for everybody. */
export const marketplaceMethods = backendMethods('OrvoBotService', BotMarketplaceMethods, {
  listPublicOrvoBotMarketplaceListings({ pageToken }) {
    const [first, ...others] = listed();
    // Whatever the page size, featured listings come separately, and the others one per page.
    const pages = [...others, UNFINISHED];
    const next = Number(pageToken) + 1;
    return {
      featuredListings: first ? [first] : [],
      listings: pages.slice(next - 1, next),
      nextPageToken: next < pages.length ? String(next) : '',
      allCategoriesOrder: CATEGORIES,
    };
  },
});

/** A listing without a creator or a picture, as strangers may publish. */
const UNFINISHED = { slug: 'unfinished', name: 'Unfinished', shareId: 'unfinished' };

const listed = () =>
  sampleTemplates.flatMap(({ template, creatorName }, at) => {
    // The hostile template isn't listed, so that nobody meets it by just looking around. Only its link leads there.
    const isListed = template.visibility === 'public' && template.shareId !== HOSTILE_ID;
    if (template.activeVersion === undefined || !isListed) return [];
    const {
      name,
      avatarShape: shape,
      avatarColor: color,
    } = recipeOf(template, template.activeVersion).profile;
    return [
      {
        slug: `${name.toLowerCase().replaceAll(/[^a-z\d]+/g, '-')}-${at + 1}`,
        name,
        description: template.description,
        category: 'Everyday',
        categories: at === 0 ? CATEGORIES : ['Everyday'],
        shareId: template.shareId,
        avatar: { case: 'defaultAvatar' as const, value: { shape, color } },
        creator: { name: creatorName },
      },
    ];
  });
