import { BotMarketplaceMethods } from '../../proto/duzaziru/v1/bot_marketplace_pb.js';
import { backendMethods } from '../backend/methods.ts';
import { HOSTILE_ID, sampleTemplates } from './samples.ts';
import { recipeOf } from './templates.ts';

const CATEGORIES = ['Verified', 'Everyday'];

/** Templates that strangers have published for everybody. */
export const marketplaceMethods = backendMethods('OrvoBotService', BotMarketplaceMethods, {
  listPublicOrvoBotMarketplaceListings({ pageToken }) {
    const [first, ...others] = listed();
    // However many are asked for, those that are featured come apart, and of the others one at a time.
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

/** Without a creator or a picture, as a stranger's entry may come. */
const UNFINISHED = { slug: 'unfinished', name: 'Unfinished', shareId: 'unfinished' };

const listed = () =>
  sampleTemplates.flatMap(({ template, creatorName }, at) => {
    // Whoever just looks around shouldn't meet the hostile one, to which only its link leads.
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
