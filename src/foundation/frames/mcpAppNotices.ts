/** What our script in the document of a connector's app tells the page, as notifications of JSON-RPC 2.0. */
export const APP_DOCUMENT_NOTICE = 'tamb/notifications/frame-document';
export const APP_ACTIVATION_NOTICE = 'tamb/notifications/frame-activation';
