/** Sends for what the page names as later: a picture for now, or a script that is needed in a while. */
function sendFor(kind: 'image' | 'script') {
  for (const link of document.querySelectorAll<HTMLLinkElement>(`link[rel=later][as=${kind}]`)) {
    link.rel = kind === 'image' ? 'preload' : 'prefetch';
  }
}

export const fetchFirstPicture = () => sendFor('image');

/** Once the page has got the letters that it is set in. */
export const fetchLaterScripts = () => void document.fonts.ready.then(() => sendFor('script'));
