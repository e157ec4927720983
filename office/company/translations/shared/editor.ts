/**
 * Supplies German wording for adding, editing, voiding and deleting entries and for the checks on
 * what was typed. The module is one string: a line holds the English text, a pipe and the German,
 * so neither text may contain a pipe or a real line break. %1 and %2 must survive in the German,
 * because values take their place: with "Menge" and 5, the greater-than text reads "Menge muss
 * größer als „5“ sein". That wording excludes 5, while "mindestens" and "höchstens" include it, so
 * the comparison texts must not be swapped. The doubled backslash before n leaves a backslash and
 * an n in the string, which keeps the long validation text on one line.
 */
export default `
Edit Item|Eintrag bearbeiten
Add Item|Eintrag hinzufügen
Run|Ausführen
Void|Stornieren
Found|Gefunden
Not Delivered|Nicht geliefert
Not Collected|Nicht abgeholt
Default to Room|Vorgaben des Raums
Choose %1|%1 auswählen
Scan %1|%1 scannen
Edit %1|%1 bearbeiten
Validation Failed|Bitte Eingaben prüfen
%1 is required|%1 muss ausgefüllt werden
%1 is not valid|%1 ist ungültig
%1: please enter hours and minutes, such as 8.30|%1: bitte Stunden und Minuten eingeben, zum Beispiel 8.30
%1 must be greater than "%2"|%1 muss größer als „%2“ sein
%1 must be less than or equal to "%2"|%1 darf höchstens „%2“ sein
%1 must not be one of "%2"|%1 darf nicht „%2“ lauten
%1 must end with "%2"|%1 muss auf „%2“ enden
%1 %2 is already being used.|%1 %2 ist schon vergeben.
Delete Item?|Eintrag löschen?
Are you sure you want to delete this Item?|Soll dieser Eintrag wirklich gelöscht werden?
Void Item|Stück stornieren
Are you sure you want to void this item?|Dieses Stück wirklich stornieren?
Your entries are still in the form.|Ihre Eingaben stehen noch im Formular.
Date|Datum
Time|Uhrzeit
Type|Art
Title|Titel
Comment|Bemerkung
Missing|Fehlt
Delivered|Geliefert
Collected|Abgeholt
Validation Failed:\\n\\n    - %1|Bitte Eingaben prüfen:\\n\\n    - %1
%1 must equal "%2"|%1 muss „%2“ sein
%1 must not equal "%2"|%1 darf nicht „%2“ sein
%1 must start with "%2"|%1 muss mit „%2“ beginnen
%1 must not start with "%2"|%1 darf nicht mit „%2“ beginnen
%1 must not end with "%2"|%1 darf nicht auf „%2“ enden
%1 must contain "%2"|%1 muss „%2“ enthalten
%1 must not contain "%2"|%1 darf „%2“ nicht enthalten
%1 must be greater than or equal to "%2"|%1 muss mindestens „%2“ sein
%1 must be less than "%2"|%1 muss kleiner als „%2“ sein
Please enter a number from %1 to %2.|Bitte geben Sie eine Zahl von %1 bis %2 ein.
%1 must be one of "%2"|%1 muss eines hiervon sein: „%2“
Discard what has been entered?|Die Eingaben verwerfen?
Keep editing|Weiter bearbeiten
Keep|Behalten
The item is gone.|Das Stück gibt es nicht mehr.
The record is no longer on this device.|Der Eintrag ist nicht mehr auf diesem Gerät.
`;
