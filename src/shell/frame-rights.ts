/**
 * What a web page in a frame may do. A stored file that calls itself a page comes from anybody: it gets no part in the
 * login, which the platform's own pages need.
 */
export const frameRights = (address: string): string =>
  `allow-scripts allow-forms allow-popups allow-presentation${/\/space\//.test(address.split('?')[0]!) ? '' : ' allow-same-origin'}`
