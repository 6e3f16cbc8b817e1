/*
 * Connects a drawing canvas with a small copy of its result and a button that shares it.
 * `DrawingCanvas` reports its paths through `onChange`, and the other two read them from state.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { Exhibit, Showcase } from '@/e2e/gallery/Showcase';
import { DrawingArtwork } from '@/media/drawing/DrawingArtwork';
import { DrawingCanvas } from '@/media/drawing/DrawingCanvas';
import { shareMomentMedia } from '@/media/sharing/shareMomentMedia';
import { Button } from '@/ui/kit/Button';
import { photos } from '@/ui/kit/photos';

export default function Drawing() {
  // Empty until the first report, so the caption begins with a count of 0.
  const [drawing, setDrawing] = useState<string[]>([]);
  return (
    <Showcase>
      <DrawingCanvas onChange={setDrawing} />
      <Exhibit name={`записей: ${drawing.length}`}>
        <View style={{ width: 96, height: 96 }}>
          <DrawingArtwork paths={drawing} crop />
        </View>
      </Exhibit>
      <Button
        title="Отдать файлом"
        variant="secondary"
        onPress={() => shareMomentMedia({ drawing }, photos.nature)}
      />
    </Showcase>
  );
}
