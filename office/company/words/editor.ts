/** The form editor: English, German. */
export default `
Edit Item|Eintrag bearbeiten
Add Item|Eintrag hinzufügen
Run|Ausführen
Void|Stornieren
Found|Gefunden
Not Delivered|Nicht zugestellt
Not Collected|Nicht abgeholt
Default to Room|Vorgaben des Raums
Choose %1|%1 auswählen
Scan %1|%1 scannen
Edit %1|%1 bearbeiten
Validation Failed|Bitte Eingaben prüfen
%1 is required|%1 muss ausgefüllt werden
%1 is not valid|%1 ist ungültig
%1 must be greater than "%2"|%1 muss größer als „%2“ sein
%1 must be less than or equal to "%2"|%1 darf höchstens „%2“ sein
%1 must not be one of "%2"|%1 darf nicht „%2“ lauten
%1 must end with "%2"|%1 muss auf „%2“ enden
%1 %2 is already being used.|%1 %2 ist schon vergeben.
Delete Item?|Eintrag löschen?
Are you sure you want to delete this Item?|Soll dieser Eintrag wirklich gelöscht werden?
Void Item|Eintrag stornieren
Are you sure you want to void this item?|Soll dieser Eintrag wirklich storniert werden?
Not Saved|Nicht gespeichert
Your entries are still in the form.|Ihre Eingaben stehen noch im Formular.
`;
