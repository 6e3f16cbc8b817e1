import { configure } from '@testing-library/react-native';

// A sheet needs half a second to leave, and on a busy machine the library's one second is over before that.
configure({ asyncUtilTimeout: 15_000 });
