import { GlassInput, inputStyle } from '@/ui/kit/GlassInput';
import type { Pairing } from './usePairing';

/** The field for the code of an invitation. The person may also paste the whole link. */
export function InvitationField({ pairing }: { pairing: Pairing }) {
  return (
    <GlassInput
      aria-label="Код приглашения"
      placeholder="Код или ссылка"
      value={pairing.code}
      onChangeText={pairing.typeCode}
      onSubmitEditing={pairing.lookUp}
      readOnly={pairing.busy}
      autoCapitalize="characters"
      autoCorrect={false}
      spellCheck={false}
      autoComplete="off"
      enterKeyHint="go"
      style={inputStyle}
    />
  );
}
