import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  places: 'Places',
  count: '{count, plural, one {# place} other {# places}}',
  back: 'Back to all places',
  photos: 'Photos',
  photo: 'Photo {number} of {count}',
  previousPhoto: 'Previous photo',
  nextPhoto: 'Next photo',
  ratingCount: '{count, plural, one {# rating} other {# ratings}}',
  website: 'Website',
  phone: 'Phone',
  hours: 'Hours',
  location: 'Location',
  reviews: 'Reviews',
  moreReviews: 'More reviews on Yelp',
  readMore: 'Read more',
  moreActions: 'More actions',
  openInYelp: 'Open in Yelp',
  openInGoogleMaps: 'Open in Google Maps',
  detailsFailed: 'Couldn’t load more about this place',
  detailsBusy: 'Too many requests right now. Open this place again in a moment.',
});
