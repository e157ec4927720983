/** The warehouse: English, German. */
export default `
Object|Objekt
Objects|Objekte
Object:|Objekt:
Search:|Suche:
Locations|Lagerplätze
Locate|Einlagern
Locate Item|Lagerplatz angeben
Move not confirmed by the office yet|Umlagerung vom Büro noch nicht bestätigt
Pack|Einpacken
Unpack|Auspacken
Label|Etikett
Copy|Kopieren
Last Job|Letzter Auftrag
Contents / Action|Inhalt / Aktion
No Packing|Unverpackt
No Objects|Keine Objekte
No Objects match the current search criteria|Kein Objekt passt zur Suche
No Objects are in the selected Location|An diesem Lagerplatz steht kein Objekt
No items match the current search criteria|Nichts passt zur Suche
This job has no objects.|Dieser Auftrag hat keine Objekte.
Objects in Location|Objekte am Lagerplatz
Object Information|Angaben zum Objekt
Location Information|Angaben zum Lagerplatz
Pallet Information|Angaben zur Palette
Artist|Künstler
Medium|Technik
Work Year|Entstehungsjahr
Part Of|Teil von
Client Ref|Kundenzeichen
Markings|Beschriftung
Artwork|Kunstwerk
Component|Bestandteil
Add Artwork|Kunstwerk hinzufügen
Add Component|Bestandteil hinzufügen
Add Casing|Behälter hinzufügen
Edit Object|Objekt bearbeiten
New Container|Neuer Behälter
Existing Container|Vorhandener Behälter
Pack Into Existing Container|In vorhandenen Behälter packen
Copy Artwork|Kunstwerk kopieren
Copies:|Kopien:
Create As Components|Als Bestandteile anlegen
Set New Location|Neuen Lagerplatz angeben
New Location|Neuer Lagerplatz
Set Location|Lagerplatz setzen
Clear Location|Lagerplatz leeren
Set Airline Pallet|Luftfrachtpalette setzen
Clear List|Liste leeren
Invalid Location Entered|Diesen Lagerplatz gibt es nicht
Location Updated|Lagerplatz geändert
%1 Already In List|%1 steht schon in der Liste
Total Objects To Locate: %1|Objekte zum Einlagern: %1
Total Objects To Add To Location:%1|Objekte für den Lagerplatz: %1
%1 Out Of %2 Located To %3|%1 von %2 nach %3 gebracht
%1 out of %2 located.|%1 von %2 eingelagert.
Are you sure you want to locate the objects to %3?|Die Objekte wirklich nach %3 bringen?
Do you wish to clear the objects list?|Soll die Liste geleert werden?
Scan or type an object, a container or a location.|Objekt, Behälter oder Lagerplatz scannen oder eintippen.
Scan or type the objects to move, and set where they go.|Objekte scannen oder eintippen und das Ziel angeben.
Scan or choose a location.|Lagerplatz scannen oder wählen.
`;
