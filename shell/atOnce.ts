// These modules run now, in this order. All others run only when something that an `import` names is first used
// (`metro.config.js`), so nothing is named here.
import './phoneGlobals';
// Prepares `import()`, which loads parts of the application later.
import 'expo';
// Takes the data of a Telegram sign-in out of the page's address before other modules read that.
import '@/cloud/signIn/deviceTelegramLaunch';
import './firstPicture';
import './pairedParts';
