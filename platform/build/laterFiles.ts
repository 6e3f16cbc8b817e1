/** A phone has all files of the application on it, so there is nothing to fetch. */
export const fetchFirstPicture = () => {};
export const fetchLaterScripts = () => {};
export const takeScriptsAnew = async () => false;
