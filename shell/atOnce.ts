// An `import` without names runs its module at once, so these run first, in this order. A module from which names are
// imported runs only when one of them is first used (`metro.config.js`).
import './phoneGlobals';
// Prepares `import()`, which loads parts of the application later.
import 'expo';
// Takes the data of a Telegram sign-in out of the page's address before other modules read that.
import '@/cloud/signIn/deviceTelegramLaunch';
import './firstPicture';
import './pairedParts';
