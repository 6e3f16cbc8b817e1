// All other modules run when something of them is first used (`metro.config.js`). These run now, in this order. They
// stand apart from the entry, since an import that also names something would wait for the first use of that.
import './phoneGlobals';
// Says how a part of the application is loaded later.
import 'expo';
// Takes its fields out of the page's address before anybody else reads that.
import '@/cloud/signIn/deviceTelegramLaunch';
import './firstPicture';
import './pairedParts';
