/** A phone has the whole application at hand. */
export const fetchFirstPicture = () => {};
export const fetchLaterScripts = () => {};
export const takeScriptsAnew = async () => false;
