import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  productCount: '{count, plural, one {# product} other {# products}}',
  back: 'Back to the chat',
  backToCart: 'Back to the cart',
  backToAll: 'Back to all products',
  backToLast: 'Back to the previous product',
  enlarge: 'Enlarge the photo',
  closePhoto: 'Close the photo',
  previousPhoto: 'Previous photo',
  nextPhoto: 'Next photo',
  photoPosition: '{number} of {count}',
  showPhoto: 'Photo {number} of {count}',
  photos: 'Photos',
  similar: 'Similar products',
  searching: 'Looking for similar products…',
  searchFailed: 'Similar products couldn’t be found',
  retry: 'Try again',
});
