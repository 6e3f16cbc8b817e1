import Svg, { Path } from 'react-native-svg';

/** Google's sign, as Google publishes it for buttons like ours. */
export function ProviderMark() {
  return (
    <Svg aria-hidden width={22} height={22} viewBox="0 0 24 24">
      <Path
        fill="#4285F4"
        d="M22.56 12.25c0-.78-.07-1.53-.2-2.25H12v4.26h5.92a5.06 5.06 0 0 1-2.2 3.32v2.76h3.56c2.08-1.92 3.28-4.74 3.28-8.09Z"
      />
      <Path
        fill="#34A853"
        d="M12 23c2.97 0 5.46-.98 7.28-2.66l-3.56-2.76c-.99.66-2.25 1.05-3.72 1.05-2.86 0-5.29-1.93-6.15-4.53H2.17v2.85A11 11 0 0 0 12 23Z"
      />
      <Path fill="#FBBC05" d="M5.85 14.1a6.6 6.6 0 0 1 0-4.2V7.05H2.17a11 11 0 0 0 0 9.9l3.68-2.85Z" />
      <Path
        fill="#EA4335"
        d="M12 5.37c1.61 0 3.06.56 4.2 1.64l3.16-3.15A10.6 10.6 0 0 0 12 1 11 11 0 0 0 2.17 7.05L5.85 9.9C6.71 7.3 9.14 5.37 12 5.37Z"
      />
    </Svg>
  );
}
