/** Photos, signatures and files: English, German. */
export default `
Files|Dateien
Photo|Foto
Image|Bild
Images|Bilder
Add Photo|Neues Foto
Phone Gallery|Galerie
More|Weitere
Take More Photos?|Weitere Fotos?
Do you wish to take more photos?\\nCancel the camera to return to Tavu|Möchten Sie weitere Fotos aufnehmen?\\nBrechen Sie die Kamera ab, um zu Tavu zurückzukehren
No Photo|Kein Foto
This file is not a picture that can be read. Nothing was stored.|Diese Datei ist kein lesbares Bild. Es wurde nichts gespeichert.
The photo could not be stored. If the device is full, make some room and try again.|Das Foto konnte nicht gespeichert werden. Wenn das Gerät voll ist, schaffen Sie Platz und versuchen Sie es erneut.
Try Again|Erneut versuchen
Discard|Verwerfen
No Item Selected|Nichts ausgewählt
Please Sign Here|Bitte hier unterschreiben
Sign here|Hier unterschreiben
Signature|Unterschrift
Clear|Leeren
Delete Signature?|Unterschrift löschen?
Are you sure you wish to delete this signature? It will be removed from the device.|Möchten Sie diese Unterschrift wirklich löschen? Sie wird vom Gerät entfernt.
Cannot Delete|Löschen nicht möglich
This file cannot be deleted as it has already been synced to Brantlow.|Diese Datei kann nicht gelöscht werden, weil sie schon an Brantlow gesendet wurde.
Draw|Zeichnen
Colour|Farbe
D-Dent|D-Delle
S-Scratch|S-Kratzer
R-Rust|R-Rost
B-Broken|B-Bruch
M-Missing|M-Fehlt
List|Liste
View|Ansehen
Export|Exportieren
Resize|Verkleinern
Files ready to sync|Dateien bereit zum Senden
Do you wish to open the sync screen now?|Möchten Sie jetzt den Abgleich öffnen?
Files Exported|Dateien exportiert
Your files have been exported.|Ihre Dateien wurden exportiert.
No photos, signatures or reports yet.|Noch keine Fotos, Unterschriften oder Berichte.
There are no pictures here yet.|Hier gibt es noch keine Bilder.
`;
