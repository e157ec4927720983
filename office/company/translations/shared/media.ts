/**
 * Gives the German for photos, signatures, drawing on pictures, exporting files and showing PDFs,
 * as one string with English and German parted by a pipe on each entry's line. The damage labels
 * keep their leading letter even where the German word starts differently, as in "S-Kratzer" and
 * "M-Fehlt", so a letter stands for the same damage in both languages. "Files" becomes "Dateien"
 * but the single word "File" becomes "Akte", so one cannot be derived from the other. Numbered
 * marks keep their meaning whatever the word order: 2 and 5 turn the page text into "Seite 2 von
 * 5". The photo question carries its break as backslash and n, since a real break would cut the
 * entry in two.
 */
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
Not all files could be exported.|Nicht alle Dateien konnten exportiert werden.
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
Export|Export
%1 is ready.|%1 ist bereit.
Share|Teilen
Resize|Verkleinern
Files ready to sync|Dateien bereit zum Senden
Do you wish to open the sync screen now?|Möchten Sie jetzt den Abgleich öffnen?
Files Exported|Dateien exportiert
Your files have been exported.|Ihre Dateien wurden exportiert.
No photos, signatures or reports yet.|Noch keine Fotos, Unterschriften oder Berichte.
There are no pictures here yet.|Hier gibt es noch keine Bilder.
Photo to draw on|Foto zum Einzeichnen
The signature could not be stored. If the device is full, make some room and save again.|Die Unterschrift konnte nicht gespeichert werden. Ist das Gerät voll, schaffen Sie Platz und speichern Sie noch einmal.
Signature pad|Feld zum Unterschreiben
Please sign before saving.|Bitte unterschreiben Sie vor dem Speichern.
Thinner|Dünner
Pen width|Strichstärke
Wider|Dicker
Smaller|Kleiner
Larger|Größer
This picture cannot be read.|Dieses Bild lässt sich nicht lesen.
File|Akte
An error occurred reading the file.|Die Datei konnte nicht gelesen werden.
File: %1 downloaded|Die Datei %1 ist geladen
Error Downloading File. Please Try Again Later.|Die Datei konnte nicht geladen werden. Bitte versuchen Sie es später noch einmal.
No document was made.|Es wurde kein Dokument erstellt.
Job not synced to Brantlow. Syncing now will not link this file correctly in Brantlow. Are you sure?|Der Auftrag ist noch nicht mit Brantlow abgeglichen. Die Datei würde dort nicht richtig zugeordnet. Trotzdem senden?
Select Item|Eintrag wählen
The camera or gallery could not be opened. Please allow Tavu to use it and try again.|Kamera oder Galerie ließ sich nicht öffnen. Bitte erlauben Sie Tavu den Zugriff und versuchen Sie es noch einmal.
Printing Complete|Der Druck ist fertig
Print Request was Canceled|Der Druck wurde abgebrochen
Page %1 of %2|Seite %1 von %2
The PDF could not be displayed. Please check your default PDF application and try again.|Das PDF lässt sich nicht anzeigen. Bitte prüfen Sie Ihre PDF-App und versuchen Sie es noch einmal.
Error loading PDF|PDF nicht geladen
%1 cannot be shown here. Export it to open it in another app?|%1 lässt sich hier nicht anzeigen. Für eine andere App exportieren?
This file is not on the device.|Diese Datei ist nicht auf dem Gerät.
The photo has been resized.|Das Foto wurde verkleinert.
`;
