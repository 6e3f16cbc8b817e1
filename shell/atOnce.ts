// These modules run at the start, in this order, since their imports name nothing. A module from which an `import`
// names something runs only when that is first used (`metro.config.js`).
import './phoneGlobals';
// Prepares `import()`, which loads parts of the application later.
import 'expo';
// Takes the data of a Telegram sign-in out of the page's address before other modules read that.
import '@/cloud/signIn/deviceTelegramLaunch';
import './firstPicture';
import './pairedParts';
