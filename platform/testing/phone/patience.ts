// The pure entry, so that the hook below comes before the library's own.
import { cleanup, configure } from '@testing-library/react-native/pure';

// A sheet needs half a second to leave, and on a busy machine the library's one second is over before that.
configure({ asyncUtilTimeout: 15_000 });

// The library lets timers run before it unmounts: a sheet that came to rest then would be a change outside `act`.
afterEach(cleanup);
