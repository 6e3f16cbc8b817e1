import { useEffect, useState } from 'react';
import { chatFilePreviewUri } from '@/cloud/media/deviceMedia';

/** The address under which this device shows or plays a file. Empty while it is looked for, and without a source. */
export function useMediaPreview(source: string): { address: string; failed: boolean } {
  const [found, setFound] = useState({ source: '', address: '', failed: false });
  useEffect(() => {
    if (!source) return;
    let wanted = true;
    chatFilePreviewUri(source).then(
      (address) => wanted && setFound({ source, address, failed: !address }),
      () => wanted && setFound({ source, address: '', failed: true }),
    );
    return () => {
      wanted = false;
    };
  }, [source]);
  return found.source === source ? found : { address: '', failed: false };
}
